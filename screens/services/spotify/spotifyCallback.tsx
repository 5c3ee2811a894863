/*
 * Finishes the Spotify sign-in when the browser comes back with its query. A shared map lets
 * repeated effects wait for the same attempt. Success leads on to the settings with a toast;
 * failure stays here with an explanation and, where one can be made, a link into the app.
 */
import { useEffect, useState } from 'react';
import {
  Button,
  EmptyState,
  errorText,
  Icon,
  navigate,
  Page,
  type ScreenProps,
  toast,
} from '@/components';
import { finishSpotifySignIn, spotifyAppLink, spotifyProfile } from '@/core/services';
import { ServiceTile } from '../parts';
import './spotifyCallback.css';

/** The sign-ins under way, by their state: each may be finished once, however often this is drawn. */
const finishing = new Map<string, Promise<string | undefined>>();

function finish(query: ScreenProps['query']): Promise<string | undefined> {
  // All three parts count, so a refused sign-in and a granted one never share an entry.
  const key = `${query.state} ${query.code} ${query.error}`;
  const known = finishing.get(key);
  if (known) return known;
  // The profile is read only for the greeting. If that fails the name is undefined, and the
  // sign-in still counts as done.
  const work = finishSpotifySignIn(query).then(() =>
    spotifyProfile().then(
      ({ display_name }) => display_name || undefined,
      () => undefined,
    ),
  );
  // Stored before anything is awaited, so a second call right after the first finds it. React's
  // strict mode, for one, runs effects twice in development.
  finishing.set(key, work);
  // Opened again later, it is judged anew.
  const forget = () => setTimeout(() => finishing.delete(key));
  // Passing `forget` for both outcomes clears failed attempts too, and keeps this side branch from
  // raising an unhandled rejection. The timer puts the removal after the handlers already waiting.
  work.then(forget, forget);
  return work;
}

/**
 * Replaces the history entry, so Back doesn't lead to a sign-in that is already used up.
 */
const toServices = () => navigate('/settings/music-services', { replace: true });

/** Where Spotify sends the listener back to. */
export function SpotifyCallback({ query }: ScreenProps) {
  const [problem, setProblem] = useState<{ text: string; appLink?: string }>();
  // biome-ignore lint/correctness/useExhaustiveDependencies: once for each visit
  useEffect(() => {
    // Belongs to this run of the effect. If the effect runs twice, the first run falls silent and
    // only the second shows a toast or moves on.
    let here = true;
    finish(query).then(
      (name) => {
        if (!here) return;
        toast.success('Spotify connected', name && `Signed in as ${name}`);
        toServices();
      },
      async (error) => {
        // The link is an extra: if looking for it fails, the error itself is still shown.
        const appLink = await spotifyAppLink(query, error).catch(() => undefined);
        // Checked after the wait, as the screen may have gone meanwhile.
        if (here) setProblem({ text: errorText(error), appLink });
      },
    );
    return () => {
      here = false;
    };
  }, []);
  // With an app link, the general advice replaces the error text and the way back becomes the
  // secondary button.
  return (
    <Page width="narrow">
      {problem ? (
        <EmptyState
          icon="audio-waveform"
          title="Spotify is not connected"
          description={
            problem.appLink
              ? 'If you began in the Tembrel app, go on there. Otherwise try again from Music services.'
              : problem.text
          }
          actions={
            <>
              {problem.appLink && (
                <Button variant="primary" onClick={() => location.assign(problem.appLink ?? '')}>
                  Go on in the Tembrel app
                </Button>
              )}
              <Button variant={problem.appLink ? 'secondary' : 'primary'} onClick={toServices}>
                Back to Music services
              </Button>
            </>
          }
        />
      ) : (
        <div className="qn-service-return" aria-live="polite">
          <ServiceTile kind="spotify" size={56} />
          <p>Connecting Spotify…</p>
          <Icon name="spinner" size={22} />
        </div>
      )}
    </Page>
  );
}
