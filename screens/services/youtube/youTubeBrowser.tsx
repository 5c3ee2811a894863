/*
 * Shows the listener's YouTube playlists, a search for videos, or one opened playlist. The
 * connection status comes first: until it is ready, NotReady offers the step that fits the state.
 * A playlist in the query then goes before the search form, and below the form stand either
 * results or playlists. Rows open a playlist by writing its id and title into the address, which
 * YouTubeBrowser reads back.
 */
import { type FormEvent, useState } from 'react';
import {
  Button,
  errorText,
  navigate,
  runAction,
  SectionHeader,
  TextField,
  useAsync,
} from '@/components';
import type { YouTubePlaylist } from '@/core/server';
import {
  connectYouTube,
  searchYouTube,
  type YouTubeStatus,
  youTubePlaylists,
  youTubeStatus,
} from '@/core/services';
import { countNoun } from '@/core/text';
import { sessionStore } from '@/stores';
import { ServiceEmpty, ServiceList, ServiceListSkeleton, ServiceRow } from '../parts';
import { PlayMenu } from '../playMenu';
import type { ServiceBrowserProps } from '../serviceBrowse';
import { importYouTubeWithProgress, makeYouTubeStation } from './importYouTube';
import { YouTubePlaylistView } from './youTubePlaylistView';
import { YouTubeVideoList } from './youTubeVideoList';

/** The listener's playlists on YouTube, which their account server asks for. */
export function YouTubeBrowser({ query }: ServiceBrowserProps) {
  // The server may answer after the page is there.
  const available = sessionStore((state) => state.available);
  const userId = sessionStore(({ session }) => session?.user.id);
  // The status is asked for again when the server's availability or the signed-in user changes, so
  // signing in replaces the NotReady notice without a press on its button.
  const { data: status, reload } = useAsync(youTubeStatus, [available, userId]);
  // Text is what stands in the field, and term is what was last submitted. Typing alone therefore
  // sends no search.
  const [text, setText] = useState('');
  const [term, setTerm] = useState('');
  if (!status) return <ServiceListSkeleton />;
  if (status.state !== 'ready') return <NotReady status={status} onRetry={reload} />;
  // The title travels in the address because the playlist page does not load one. An address with
  // just an id shows "Playlist".
  const { playlist, title = 'Playlist' } = query;
  if (playlist) return <YouTubePlaylistView key={playlist} id={playlist} title={title} />;
  // Clearing the field ends the search at once and brings the playlists back. Other edits leave
  // the old results standing until Enter is pressed.
  const change = (next: string) => {
    setText(next);
    if (!next.trim()) setTerm('');
  };
  // Without preventDefault the browser would submit the form itself and load the page anew. The
  // term is trimmed, so "  jazz " searches for "jazz", and spaces alone show the playlists.
  const search = (event: FormEvent) => {
    event.preventDefault();
    setTerm(text.trim());
  };
  return (
    <>
      <form className="qn-service-tools" onSubmit={search}>
        <TextField
          type="search"
          icon="search"
          placeholder="Search YouTube for a song, press Enter"
          aria-label="Search YouTube"
          value={text}
          onChange={change}
        />
      </form>
      {term ? <SearchResults term={term} /> : <Playlists email={status.email} />}
    </>
  );
}

/**
 * The ready state is ruled out by type, so the browser has to check for it before drawing this.
 */
interface NotReadyProps {
  status: Exclude<YouTubeStatus, { state: 'ready' }>;
  onRetry(): void;
}

function NotReady({ status: { state, message }, onRetry }: NotReadyProps) {
  // States with a remedy of their own, as a button label and what it does. The table is partial,
  // so a state without an entry is allowed.
  const actions: Partial<Record<typeof state, [label: string, onClick: () => void]>> = {
    'not-connected': [
      'Connect YouTube',
      () => void runAction(() => connectYouTube('/services/youtube')),
    ],
    'signed-out': ['Sign in', () => navigate('/sign-in')],
    'no-server': ['Set up a server', () => navigate('/settings/account')],
  };
  // "signed-out" gives "Sign in" and a way to that page. A state not in the table gives "Try
  // again", which asks for the status once more.
  const [label, onClick] = actions[state] ?? ['Try again', onRetry];
  // These two states get the primary button; setting up a server and trying again keep the plain
  // one.
  const isSignIn = state === 'not-connected' || state === 'signed-out';
  return (
    <ServiceEmpty
      icon="square-play"
      title="YouTube is not connected"
      description={message}
      action={
        <Button variant={isSignIn ? 'primary' : undefined} onClick={onClick}>
          {label}
        </Button>
      }
    />
  );
}

function SearchResults({ term }: { term: string }) {
  // A new term starts a new search. The error is looked at before the videos, so a failure is not
  // taken for loading or for an empty result.
  const { data: videos, error } = useAsync(() => searchYouTube(term), [term]);
  return (
    <section aria-label="Search results">
      <SectionHeader title="Results" />
      {error !== undefined ? (
        <ServiceEmpty icon="cloud-off" title="Search failed" description={errorText(error)} />
      ) : !videos ? (
        <ServiceListSkeleton />
      ) : videos.length ? (
        <YouTubeVideoList videos={videos} label="Results" />
      ) : (
        <ServiceEmpty icon="search" title={`Nothing for "${term}"`} />
      )}
    </section>
  );
}

function Playlists({ email }: { email?: string }) {
  // Loads once per mount. A search takes this component off the page, so clearing the search
  // mounts it again and asks for the playlists anew.
  const { data: playlists, error, reload } = useAsync(youTubePlaylists, []);
  return (
    <section aria-label="Your playlists">
      <SectionHeader title="Your playlists" action={email && <small>{email}</small>} />
      {error !== undefined ? (
        <ServiceEmpty
          icon="cloud-off"
          title="Could not load your playlists"
          description={errorText(error)}
          action={<Button onClick={reload}>Try again</Button>}
        />
      ) : playlists ? (
        <ServiceList label="Playlists">
          {playlists.map((playlist) => (
            <PlaylistRow key={playlist.id} playlist={playlist} />
          ))}
        </ServiceList>
      ) : (
        <ServiceListSkeleton />
      )}
    </section>
  );
}

function PlaylistRow({ playlist }: { playlist: YouTubePlaylist }) {
  // A count that is missing or 0 is not written; the liked playlist then gets its own line, and
  // another one gets none.
  const { id, liked, count, thumbnail } = playlist;
  const title = liked ? 'Liked videos' : playlist.title;
  // URLSearchParams encodes both values, so the & in a title such as "Rock & Roll" does not start
  // a new parameter.
  const address = new URLSearchParams({ playlist: id, title });
  // This import reports through its own toasts, and the menu is given no text for added songs.
  const load = () => importYouTubeWithProgress(playlist);
  return (
    <ServiceRow
      title={title}
      subtitle={count ? countNoun(count, 'video') : liked ? 'Your likes on YouTube' : undefined}
      src={thumbnail}
      icon={liked ? 'heart' : 'list-music'}
      onOpen={() => navigate(`/services/youtube?${address}`)}
      actions={
        <PlayMenu
          title={title}
          load={async () => (await load()).tracks}
          makeStation={() => makeYouTubeStation(playlist)}
        />
      }
    />
  );
}
