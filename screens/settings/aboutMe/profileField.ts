import { useCallback, useEffect, useRef, useState } from 'react';
import { runAction } from '@/components';
import type { ListenerProfile } from '@/core/db';
import { keepTyped, type ProfileState } from '@/stores';

export interface ProfileCardProps {
  profile: ListenerProfile;
  update: ProfileState['update'];
}

const restMs = 500;

/**
 * A text of the profile as it is typed. It is saved when the typing rests, when the field is left
 * and when the page is put away; until then changes from elsewhere don't reach it.
 */
export function useProfileField(
  key: 'name' | 'callMe' | 'about',
  profile: ListenerProfile,
  update: ProfileState['update'],
) {
  const stored = profile[key];
  const [typed, setTyped] = useState<string>();
  const waiting = useRef<{ text: string; timer: ReturnType<typeof setTimeout> }>(undefined);

  const save = useCallback(async () => {
    const edit = waiting.current;
    if (!edit) return;
    clearTimeout(edit.timer);
    waiting.current = undefined;
    const saved = await runAction(() => update(() => ({ [key]: edit.text })));
    if (saved) keepTyped(key);
    if (waiting.current) return;
    // A refused text stays in the field, and is saved when there is another occasion.
    if (saved) setTyped(undefined);
    else waiting.current = edit;
  }, [key, update]);

  useEffect(() => {
    const leave = () => {
      if (!waiting.current) return;
      keepTyped(key, waiting.current.text);
      void save();
    };
    const hidden = () => {
      if (document.visibilityState === 'hidden') leave();
    };
    document.addEventListener('visibilitychange', hidden);
    window.addEventListener('pagehide', leave);
    return () => {
      document.removeEventListener('visibilitychange', hidden);
      window.removeEventListener('pagehide', leave);
      void save();
    };
  }, [key, save]);

  const onChange = (text: string) => {
    clearTimeout(waiting.current?.timer);
    setTyped(text);
    waiting.current = { text, timer: setTimeout(save, restMs) };
  };
  return { value: typed ?? stored, onChange, onBlur: () => void save() };
}
