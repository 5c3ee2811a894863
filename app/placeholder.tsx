import { EmptyState, Page } from '@/components';

/** Stands where a page is still to come. */
export const PageToCome = ({ title }: { title: string }) => (
  <Page title={title}>
    <EmptyState
      icon="wrench"
      title="Still being built"
      description={`${title} comes with a later version of Tembrel.`}
    />
  </Page>
);
