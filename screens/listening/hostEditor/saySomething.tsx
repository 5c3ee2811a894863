import { useState } from 'react';
import { Avatar, Button, FormSection, StatusLine } from '@/components';
import type { Host } from '@/core/db';
import { previewHost } from '@/core/radio';
import { useVoiceTest } from '../voiceTest';
import './testRow.css';
import './saySomething.css';

/** One line on air, written and voiced as the host stands in the editor. */
export function SaySomething({ host }: { host: Host }) {
  const [said, setSaid] = useState('');
  const { busy, problem, start, stop } = useVoiceTest();
  const name = host.name || 'Your host';

  const speak = () =>
    start((signal) =>
      previewHost(
        { ...host, name },
        {
          signal,
          onLines: (lines) => {
            if (!signal.aborted) setSaid(lines.map(({ text }) => text).join(' '));
          },
        },
      ),
    );

  return (
    <FormSection
      title="Say something"
      description={`${name} reads the room (time, weather, your day) and says hi, in their brain and voice.`}
    >
      <div>
        <div aria-live="polite">
          {said && (
            <figure className="qn-say__line">
              <Avatar avatar={host.avatar} name={name} size={36} speaking={busy} aria-hidden />
              <figcaption className="qn-say__name">{name}</figcaption>
              <blockquote className="qn-say__text">{said}</blockquote>
            </figure>
          )}
        </div>
        <div className="qn-test-row">
          {busy ? (
            <Button icon="stop" onClick={stop}>
              Stop
            </Button>
          ) : (
            <Button icon="mic" onClick={speak}>
              {said ? 'Say something else' : 'Say something'}
            </Button>
          )}
          {problem && <StatusLine tone="error">{problem}</StatusLine>}
        </div>
      </div>
    </FormSection>
  );
}
