/*
 * Shows an empty state with one button home, which navigates with `replace` so that Back need not
 * lead to the dead address again.
 */
import { Button } from './button';
import { EmptyState } from './emptyState';
import { Page } from './page';
import { navigate } from './router';

export function NotFound() {
  return (
    <Page>
      <EmptyState
        icon="compass"
        title="Nothing on this frequency"
        description="This page does not exist."
        actions={
          <Button variant="primary" onClick={() => navigate('/', { replace: true })}>
            Go home
          </Button>
        }
      />
    </Page>
  );
}
