/*
 * Adapts the phone's speech plugin to Ears. A listen settles the permission first and then runs
 * one recognizer session, in which plugin events replace the text heard so far and a stopped state
 * or a failed start ends the wait. Aborting finish stops the recognizer and still returns the
 * text, while aborting signal forces a stop and rejects. What the session attached is detached
 * however it ends.
 */
import { abortable } from '@/core/flow';
import { audioPlugin, requestSpeechPermission, shellPlatform, speechPlugin } from '@/core/platform';
import { errorMessage } from '@/core/text';
import { type Ears, type ListenRequest, MicBlocked, NoSpeech } from './types';
import { waitLimit } from './waitLimit';

/** The phone's own speech recognition. */
export function nativeEars(language: string): Ears {
  let allowed = false;
  return {
    kind: 'native',
    overlap: false,
    async listen(request) {
      // iOS may take the leave back at any time.
      if (!allowed || shellPlatform === 'ios') {
        allowed = await abortable(
          requestSpeechPermission().catch(() => false),
          request.signal,
        );
        if (!allowed) throw new MicBlocked('Microphone access was refused');
      }
      return recognize(language, request);
    },
  };
}

async function recognize(
  language: string,
  { signal, finish, maxMs, onPartial }: ListenRequest,
): Promise<string> {
  signal.throwIfAborted();
  if (!speechPlugin) throw new NoSpeech('no recognizer');
  const plugin = speechPlugin;
  const stop = () => void plugin.stop().catch(() => {});
  // A forced stop that fails falls back to the ordinary one.
  const cancel = () => void plugin.forceStop().catch(stop);
  const limit = waitLimit(maxMs, stop);
  let text = '';
  let session: number | undefined;
  let end = () => {};
  const ended = new Promise<void>((resolve) => {
    end = resolve;
  });
  const listeners = await Promise.all([
    plugin.addListener('partialResults', ({ accumulatedText, matches }) => {
      const heard = (accumulatedText || matches?.[0] || '').trim();
      if (!heard || signal.aborted) return;
      text = heard;
      limit.heard();
      onPartial?.(heard);
    }),
    plugin.addListener('listeningState', ({ state, status, sessionId }) => {
      // An earlier session may still be telling of its end.
      if (state === 'stopped' || status === 'stopped') {
        // A stop for session 6 that arrives before session 7 has started finds session undefined
        // and is ignored. If the plugin sends no ids, undefined equals undefined and the stop
        // still counts.
        if (session === sessionId) end();
      } else session ??= sessionId;
    }),
  ]);
  try {
    signal.throwIfAborted();
    signal.addEventListener('abort', cancel);
    finish?.addEventListener('abort', stop);
    let failure: unknown;
    const started = plugin.start({
      language,
      maxResults: 1,
      partialResults: true,
      popup: false,
      addPunctuation: true,
      muteRecognizerBeep: true,
    });
    // If finish was aborted before its listener was attached, that listener never fires, so the
    // stop is asked for here once the recognizer runs.
    started.then(
      () => finish?.aborted && stop(),
      (error) => {
        failure = error;
        end();
      },
    );
    await abortable(ended, signal);
    // Only a refusal is thrown. After another failure the text so far is returned, which is empty
    // when nothing was heard.
    const refusal = failure ? errorMessage(failure) : '';
    if (/permission/i.test(refusal)) throw new MicBlocked(refusal);
    return text;
  } finally {
    limit.end();
    signal.removeEventListener('abort', cancel);
    finish?.removeEventListener('abort', stop);
    for (const listener of listeners) void listener.remove().catch(() => {});
    if (shellPlatform === 'ios') void audioPlugin?.restoreSession().catch(() => {});
  }
}
