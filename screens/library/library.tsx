/*
 * Draws the library page: a header with counts and size, the banners and, once the store is ready,
 * either the empty page or the tabs with their lists. The tab comes from the address, while search
 * text, source and order are state of `Sections`, which passes them down to the list on show.
 * `Library` creates the file pickers once, draws their inputs and shares them with the add button,
 * the empty page and the playlists. An effect also refreshes the server's library when the session
 * has one and it is stale.
 */
import { useDeferredValue, useEffect, useState } from 'react';
import {
  Button,
  Icon,
  IconButton,
  navigate,
  Page,
  type ScreenProps,
  Skeleton,
  type TabItem,
  Tabs,
  TextField,
  useDesktopLayout,
} from '@/components';
import {
  hasServerLibrary,
  libraryStore,
  type SortKey,
  storageInfo,
  syncServerLibraryIfStale,
} from '@/core/music';
import { countNoun, formatSize } from '@/core/text';
import { sessionStore } from '@/stores';
import { AddMusicButton } from './addMusic/addMusicButton';
import { type FilePickers, useFilePickers } from './addMusic/filePickers';
import { ImportBanners } from './addMusic/importBanners';
import { EmptyLibrary } from './emptyLibrary';
import {
  AlbumsTab,
  ArtistsTab,
  LikedTab,
  PlaylistsTab,
  SongsTab,
  type SongsTabProps,
} from './libraryTabs';
import { DevicesLibraryCard } from './slots';
import { SourceFilter, sourcesOf } from './sourceFilter';
import './library.css';
import { syncServerLibraryNow } from './syncServer';

type Tab = 'songs' | 'albums' | 'artists' | 'playlists' | 'liked';

const tabs: readonly TabItem<Tab>[] = [
  { value: 'songs', label: 'Songs', icon: 'music' },
  { value: 'albums', label: 'Albums', icon: 'album' },
  { value: 'artists', label: 'Artists', icon: 'user' },
  { value: 'playlists', label: 'Playlists', icon: 'list-music' },
  { value: 'liked', label: 'Liked', icon: 'heart' },
];

/**
 * Songs is the default tab and needs no query. `replace` keeps changes of tab out of the history,
 * so going back leaves the library instead of stepping through its tabs.
 */
const openTab = (tab: Tab) =>
  navigate(tab === 'songs' ? '/library' : `/library?tab=${tab}`, { replace: true });

/** Everything the listener's stations can play, and the ways to bring more. */
export function Library({ query }: ScreenProps) {
  const ready = libraryStore((state) => state.ready);
  // Asks for `ready` too, so a store that is still loading does not pass for an empty library.
  // Loading, empty and filled thus exclude one another on the page. A playlist without songs is
  // enough to count as filled.
  const empty = libraryStore(
    (state) => state.ready && !state.tracks.length && !state.playlists.length,
  );
  const wide = useDesktopLayout();
  const pickers = useFilePickers();
  const hasServer = sessionStore(hasServerLibrary);
  // Runs again when the session gains a server library. A failure is only logged, because the page
  // draws from the store either way.
  useEffect(() => {
    if (!hasServer) return;
    syncServerLibraryIfStale().catch((error) => console.warn('[tembrel] server library', error));
  }, [hasServer]);
  return (
    <Page
      title="Library"
      subtitle={<Subtitle />}
      actions={
        <>
          {!wide && !empty && (
            <IconButton
              icon="search"
              label="Search your library"
              variant="solid"
              onClick={() => navigate('/library/search')}
            />
          )}
          <AddMusicButton pickers={pickers} />
        </>
      }
    >
      {pickers.inputs}
      <ImportBanners />
      <DevicesLibraryCard />
      {empty && <EmptyLibrary pickers={pickers} />}
      {!ready && <Loading />}
      {ready && !empty && <Sections query={query} pickers={pickers} />}
    </Page>
  );
}

/** A large library takes a second; of a small one this shows nothing. */
const Loading = () => (
  <div className="qn-library-loading" aria-hidden="true">
    <Skeleton width={520} height={40} radius={20} />
    {[1, 2, 3, 4, 5, 6, 7, 8].map((row) => (
      <span key={row} className="qn-library-loading__song">
        <Skeleton width={44} height={44} radius={8} />
        <Skeleton width="32%" />
      </span>
    ))}
  </div>
);

function Subtitle() {
  const songs = libraryStore((state) => state.tracks.length);
  const playlists = libraryStore((state) => state.playlists.length);
  const ready = libraryStore((state) => state.ready);
  // Stands before the early returns, since React needs the hooks in the same order on each render.
  const size = useSizeOnDevice(songs);
  // Keeps the room of the line to come.
  if (!ready) return '\u00a0';
  if (!songs && !playlists) return 'Everything your stations can play.';
  const parts = [countNoun(songs, 'song'), countNoun(playlists, 'playlist')];
  // A size of 0 is left out just like an unknown one.
  if (size) parts.push(`${formatSize(size)} on this device`);
  return parts.join(' · ');
}

/** A long import adds songs all the time; the files are counted when it rests. */
const restMs = 1000;

/** Bytes; nothing while they are not known. */
function useSizeOnDevice(songs: number): number | undefined {
  const [size, setSize] = useState<number>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: other songs, other files
  useEffect(() => {
    // Each change of `songs` clears the timer and starts another: with songs arriving every 300
    // ms, nothing is read until 1000 ms after the last one. A failed read is passed over and
    // leaves the previous size standing.
    const reading = setTimeout(() => {
      storageInfo().then(
        ({ libraryBytes }) => setSize(libraryBytes),
        () => {},
      );
    }, restMs);
    // Stops only a timer that is still waiting; a read already under way sets the size when it
    // finishes.
    return () => clearTimeout(reading);
  }, [songs]);
  return size;
}

interface SectionsProps {
  query: ScreenProps['query'];
  pickers: FilePickers;
}

function Sections({ query, pickers }: SectionsProps) {
  const sources = libraryStore((state) => sourcesOf(state.tracks));
  const wide = useDesktopLayout();
  const [text, setText] = useState('');
  // The address gives only the first value. Later choices stay in this state and are not written
  // back to it.
  const [chosen, setChosen] = useState(query.source);
  // Held here and not in `SongsTab`, which is unmounted while another tab shows and would forget
  // the order.
  const [order, setOrder] = useState<SortKey>('added');
  // The list may follow a moment behind the typing. A narrow screen has no field to empty again.
  const search = useDeferredValue(wide ? text : '');
  // A missing or unknown `tab` in the address falls back to the songs.
  const tab = tabs.find(({ value }) => value === query.tab)?.value ?? 'songs';
  // `chosen` is free text from the address or may name a source whose last song has gone. Looking
  // it up among the present sources turns such a value into undefined, which means all songs,
  // instead of an empty list.
  const source = sources.find((one) => one === chosen);
  return (
    <>
      <div className="qn-library-tools">
        <Tabs label="Library sections" items={tabs} value={tab} onChange={openTab} />
        {wide && (
          <TextField
            type="search"
            icon="search"
            placeholder="Search your library"
            aria-label="Search your library"
            value={text}
            onChange={setText}
          />
        )}
      </div>
      {tab !== 'playlists' && tab !== 'liked' && sources.length > 1 && (
        <SourceFilter sources={sources} chosen={source} onChoose={setChosen} />
      )}
      <Section
        tab={tab}
        search={search}
        source={source}
        order={order}
        onOrder={setOrder}
        pickers={pickers}
      />
      {tab === 'songs' && !sources.includes('server') && <ServerLibraryOffer />}
    </>
  );
}

interface SectionProps extends SongsTabProps {
  tab: Tab;
  pickers: FilePickers;
}

function Section({ tab, pickers, ...songs }: SectionProps) {
  // `songs` is what remains of the props for `SongsTab`; the other tabs take only their share.
  // Playlists and liked songs get no source, in line with the filter being hidden for them.
  const { search, source } = songs;
  switch (tab) {
    case 'songs':
      return <SongsTab {...songs} />;
    case 'albums':
      return <AlbumsTab search={search} source={source} />;
    case 'artists':
      return <ArtistsTab search={search} source={source} />;
    case 'playlists':
      return <PlaylistsTab search={search} pickers={pickers} />;
    case 'liked':
      return <LikedTab search={search} />;
  }
}

/**
 * Appears only while the library has no songs from the server, and goes away once the first ones
 * arrive in the store.
 */
function ServerLibraryOffer() {
  const offered = sessionStore(hasServerLibrary);
  return (
    offered && (
      <p className="qn-library-offer">
        <Icon name="server" size={18} />
        Your Tembrel server has a music library.
        <Button size="sm" onClick={() => void syncServerLibraryNow()}>
          Show its songs
        </Button>
      </p>
    )
  );
}
