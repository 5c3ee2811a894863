/*
 * Draws one radio station with its heart and its menu, and carries out what they do. Playing,
 * saving and making a station all run through runAction, so a thrown error is reported there. The
 * row keeps no saved state of its own: it shows what the parent passes in and asks the parent to
 * reload after a change.
 */
import { IconButton, runAction, toast } from '@/components';
import { openLink } from '@/core/platform';
import {
  canPlayStreamHere,
  type RadioStation,
  radioDirectory,
  radioSubtitle,
  radioTrack,
  removeRadioStation,
  saveRadioStation,
  stationFromRadio,
} from '@/core/services';
import { playerStore } from '@/stores';
import { MoreButton } from '../moreButton';
import { ServiceRow } from '../parts';
import { playList, stationReady } from '../play';

const tagsShown = 3;

async function playRadioStation(st: RadioStation): Promise<void> {
  // A blocked station can still be pressed, and this error then tells the listener why it stays
  // silent.
  if (!canPlayStreamHere(st)) {
    throw new Error('This station only streams over http, which browsers block on secure pages.');
  }
  // Not awaited, so the music doesn't wait for the directory to count the click.
  void radioDirectory.countClick(st.uuid);
  await playList(async () => [await radioTrack(st)], 0, 'Internet radio');
}

interface RadioStationRowProps {
  st: RadioStation;
  saved: boolean;
  onSavedChange(): void;
}

export function RadioStationRow({ st, saved, onSavedChange }: RadioStationRowProps) {
  const { name, url, uuid, favicon, homepage, tags } = st;
  // The station's stream address is compared with the `ref` of the playing track, so the row is
  // marked wherever playback was started from.
  const current = playerStore(({ track }) => track?.ref === url);
  const blocked = !canPlayStreamHere(st);
  // Empty parts drop out before joining. Of the tags jazz, blues, soul and funk the first three
  // are shown; with no part left the subtitle is "Internet radio".
  const about = [radioSubtitle(st), tags.slice(0, tagsShown).join(', ')].filter(Boolean);
  const play = () => void runAction(() => playRadioStation(st));
  const toggle = async () => {
    const done = await runAction(async () => {
      // Leaving here skips the toast, so only saving is announced.
      if (saved) return removeRadioStation(uuid);
      await saveRadioStation(st);
      toast.success('Saved to your library', name);
    });
    // The parent reloads only after an action that went through.
    if (done) onSavedChange();
  };
  const makeStation = () =>
    runAction(async () => {
      // The saved entries are reloaded as soon as the station is made, before the toast offers to
      // open it.
      const station = await stationFromRadio(st);
      onSavedChange();
      stationReady(station);
    });
  return (
    <ServiceRow
      title={name}
      subtitle={
        blocked ? 'http only: blocked on secure pages' : about.join(' · ') || 'Internet radio'
      }
      src={favicon}
      icon="radio"
      current={current}
      dim={blocked}
      onOpen={play}
      actions={
        <>
          <IconButton
            icon="heart"
            size="sm"
            label={saved ? 'Remove from saved' : 'Save to library'}
            active={saved}
            iconProps={{ filled: saved }}
            onClick={toggle}
          />
          <MoreButton
            label={`More for ${name}`}
            items={[
              { icon: 'play', label: 'Play now', onSelect: play },
              { icon: 'stations', label: 'Make a Tembrel station', onSelect: makeStation },
              {
                icon: 'globe',
                label: 'Station website',
                hidden: !homepage || !/^https?:\/\//i.test(homepage),
                // The entry is hidden unless the address begins with http or https; the check here
                // also narrows the type.
                onSelect: () => homepage && openLink(homepage),
              },
            ]}
          />
        </>
      }
    />
  );
}
