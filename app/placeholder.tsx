import { EmptyState, Page } from '@/components';

/** Stands where a screen is still to come. */
export function Placeholder({ title }: { title: string }) {
  return (
    <Page title={title}>
      <EmptyState
        icon="wrench"
        title="Still being built"
        description={`${title} comes with a later version of Tembrel.`}
      />
    </Page>
  );
}
