import { EmptyState, Page } from '@/components';

/** Stands where something is still to come. */
export function StillToCome({ what }: { what: string }) {
  return (
    <EmptyState
      icon="wrench"
      title="Still being built"
      description={`${what} comes with a later version of Tembrel.`}
    />
  );
}

export function PageToCome({ title }: { title: string }) {
  return (
    <Page title={title}>
      <StillToCome what={title} />
    </Page>
  );
}
