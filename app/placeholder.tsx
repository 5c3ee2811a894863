import { EmptyState, Page } from '@/components';

/** Stands where a screen is still to come. */
export function Placeholder({ title, back }: { title: string; back?: string }) {
  return (
    <Page title={title} back={back}>
      <EmptyState
        icon="wrench"
        title="Still being built"
        description={`${title} comes with a later version of Tembrel.`}
      />
    </Page>
  );
}
