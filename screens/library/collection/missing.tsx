import { EmptyState, type IconName, Page } from '@/components';
import { libraryStore } from '@/core/music';

interface MissingProps {
  /** What was looked for: "Album". */
  what: string;
  icon: IconName;
  why: string;
  backTo: string;
}

/** An album, artist or playlist that isn't there; whether that is so shows once the library is read. */
export function Missing({ what, icon, why, backTo }: MissingProps) {
  const ready = libraryStore((state) => state.ready);
  return (
    <Page title={what} back={backTo}>
      {ready && <EmptyState icon={icon} title={`${what} not found`} description={why} />}
    </Page>
  );
}
