/*
 * Puts together the settings page for speech to text: what this device listens with, the list of
 * engines, and the choices for other devices. Engines come from the providers store, and what is
 * in use comes from useEars. Adding and editing share one sheet, opened by a request that either
 * carries an engine or is empty. Saving writes to the store, which redraws the list.
 */
import { Badge, Button, Card, Hint, SkeletonText } from '@/components';
import { placedOn } from '@/core/brains';
import type { SttProvider } from '@/core/db';
import { isDesktop, isNative } from '@/core/platform';
import { sttModel } from '@/core/voice';
import { devicesStore, providersStore, useEars } from '@/stores';
import { ModelStatusLine } from '../placement/modelStatusLine';
import { PlaceOffer } from '../placement/placeOffer';
import { runsOnLabel } from '../placement/runsOn';
import { ProviderEntry } from '../providerEntry';
import { useRecheck } from '../recheck';
import { useSheetRequest } from '../sheetRequest';
import { recognizerLabel } from './earsOptions';
import { OtherDevicesEars, ThisDeviceEars } from './earsSelect';
import { type SpeechRequest, SpeechSheet } from './speechSheet';
import '../providerPage.css';

/**
 * Waits for both the stored engines and the answer on whether the device has a recognizer. Until
 * then a skeleton stands in, so that "Unavailable" doesn't flash up on a device that can listen.
 */
export function Speech() {
  const engines = providersStore((state) => state.stt);
  const ready = providersStore((state) => state.ready);
  const ears = useEars();
  const sheet = useSheetRequest<SpeechRequest>();
  // Hooks stay above the early return, since React needs them to run in the same order on every
  // render.
  useRecheck('stt', engines);
  if (!ready || ears.recognizer === undefined) return <SkeletonText lines={4} />;

  // `listening` is the engine in use here. When it is undefined, the device's own entry counts as
  // the listener.
  const { recognizer, provider: listening } = ears;
  // One engine placed on another device is enough to add the words about your own computer to the
  // hint below.
  const anyElsewhere = engines.some((engine) => placedOn('stt', engine));
  return (
    <div className="qn-provider-page">
      <ThisDeviceEars recognizer={recognizer} />
      <Card as="ul" padding="flush" className="qn-providers">
        <DeviceEntry recognizer={recognizer} listens={!listening} />
        {engines.map((engine) => (
          <EngineEntry
            key={engine.id}
            engine={engine}
            engines={engines}
            recognizer={recognizer}
            listens={engine.id === listening?.id}
            onOpen={() => sheet.show({ provider: engine })}
          />
        ))}
      </Card>
      <Button variant="primary" icon="plus" onClick={() => sheet.show({})}>
        Add a speech-to-text engine
      </Button>
      <OtherDevicesEars />
      <Hint>
        Your words are recorded only while it is your turn on a call, and go only to the engine you
        pick
        {anyElsewhere && ', through your own computer when it runs there (end-to-end encrypted)'}.
        {!recognizer && !engines.length && ' Until you add one, you type your side of a call here.'}
      </Hint>
      {sheet.request && (
        <SpeechSheet key={sheet.turn} open={sheet.open} onClose={sheet.close} {...sheet.request} />
      )}
    </div>
  );
}

/**
 * Only a desktop without recognition is pointed to adding an engine; elsewhere the line just names
 * the browser as the one that lacks it.
 */
function deviceLine(recognizer: boolean): string {
  if (recognizer) return `${recognizerLabel('this', true)}, free`;
  return isDesktop
    ? 'No speech recognition of its own: add an engine below'
    : 'No speech recognition in this browser';
}

/**
 * One element shared by the device's entry and the engines' entries, so both mark the listener
 * alike.
 */
const listeningBadge = <Badge tone="ok">Listening here</Badge>;

/**
 * Has no edit button, as there is nothing to set up. `listens` alone isn't enough for the badge:
 * with no engine in use and no recognizer either, the entry still says "Unavailable".
 */
function DeviceEntry({ recognizer, listens }: { recognizer: boolean; listens: boolean }) {
  return (
    <ProviderEntry
      icon={isDesktop ? 'monitor' : isNative ? 'smartphone' : 'globe'}
      title={isDesktop ? 'This computer' : isNative ? 'This phone' : 'This browser'}
      meta={deviceLine(recognizer)}
    >
      <div>
        {recognizer && listens ? (
          listeningBadge
        ) : (
          <Badge>{recognizer ? 'Ready' : 'Unavailable'}</Badge>
        )}
      </div>
    </ProviderEntry>
  );
}

/**
 * The full list of engines comes along with the single one because the status line below takes
 * both.
 */
interface EngineEntryProps {
  engine: SttProvider;
  engines: readonly SttProvider[];
  recognizer: boolean;
  listens: boolean;
  onOpen(): void;
}

/**
 * Opening the entry and pressing its button do the same thing. Accepting the offer to place the
 * engine saves the whole record with only `runsOn` replaced, without a trip through the sheet.
 */
function EngineEntry({ engine, engines, recognizer, listens, onOpen }: EngineEntryProps) {
  const { kind, name } = engine;
  const runsOn = devicesStore((state) => runsOnLabel('stt', engine, state));
  // Where it runs, if a label for that is known, otherwise a guess from the kind: 'openai' counts
  // as cloud and the rest as self-hosted.
  const place = runsOn ?? (kind === 'openai' ? 'cloud' : 'self-hosted');
  return (
    <ProviderEntry
      icon={kind === 'openai' ? 'cloud' : 'hard-drive'}
      title={name}
      meta={`${sttModel(engine)} · ${place}`}
      onOpen={onOpen}
      action={
        <Button size="sm" onClick={onOpen}>
          Edit
        </Button>
      }
    >
      {listens && <div>{listeningBadge}</div>}
      <ModelStatusLine kind="stt" provider={engine} providers={engines} recognizer={recognizer} />
      <PlaceOffer
        kind="stt"
        provider={engine}
        onPlace={(deviceId) =>
          providersStore.getState().saveStt({ ...engine, runsOn: { deviceId } })
        }
      />
    </ProviderEntry>
  );
}
