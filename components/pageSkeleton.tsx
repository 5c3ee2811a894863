import { Page } from './page';
import { Skeleton } from './skeleton';
import './pageSkeleton.css';

/** The room of a page whose code is on its way. */
export function PageSkeleton() {
  return (
    <Page>
      <div className="qn-page-skeleton" aria-hidden="true">
        <Skeleton width={220} height={36} radius={10} />
        <Skeleton height={180} radius={22} />
        <Skeleton width="60%" height={14} />
      </div>
    </Page>
  );
}
