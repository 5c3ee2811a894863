/*
 * Edits a host's avatar as letters, an emoji or a photo. It keeps no copy of the avatar: each
 * change goes up through onChange as a whole new one and comes back as a prop. Since kind and
 * value belong together, a switch of kind sets both at once. A photo takes a detour through the
 * hidden file input and avatarFromPhoto before it is handed up.
 */
import { useRef } from 'react';
import {
  Avatar,
  avatarPalette,
  avatarPaletteKeys,
  Button,
  errorText,
  SwatchPicker,
  Tabs,
  TextField,
  toast,
} from '@/components';
import type { HostAvatar } from '@/core/db';
import { capitalized } from '@/core/text';
import { avatarFromPhoto } from './avatarFromPhoto';
import './avatarEditor.css';

interface AvatarEditorProps {
  avatar: HostAvatar;
  name: string;
  onChange(avatar: HostAvatar): void;
}

/**
 * The first one is what a host gets on switching to emoji.
 */
const avatarEmojis = [
  ...['☀️', '🌙', '🎧', '📻', '🎙️', '🎸', '🎹', '🥁', '🎷', '🌊', '🌿', '🔥'],
  ...['⚡', '🏆', '🎭', '🦊', '🐻', '🦉', '🐙', '🍊', '☕', '🌵', '🚀', '✨'],
] as const;

const kinds = [
  { value: 'monogram', label: 'Letters' },
  { value: 'emoji', label: 'Emoji' },
  { value: 'image', label: 'Photo' },
] as const;

const colors = avatarPaletteKeys.map((value) => ({
  value,
  label: capitalized(value),
  css: `linear-gradient(140deg, ${avatarPalette[value].join(', ')})`,
}));

/**
 * Spreading splits by code point, so a character made of two UTF-16 units is not cut in half. "
 * maya" gives "M", and a blank name gives an empty string.
 */
export const firstLetter = (name: string): string => ([...name.trim()][0] ?? '').toUpperCase();

export function AvatarEditor({ avatar, name, onChange }: AvatarEditorProps) {
  const file = useRef<HTMLInputElement>(null);
  const choosePhoto = () => file.current?.click();

  const chooseKind = (kind: HostAvatar['kind']) => {
    // Without this, a click on the current tab would replace what is there, such as the letters
    // "MJ" by "M".
    if (kind === avatar.kind) return;
    // The kind stays as it is until a photo has been read. Whoever closes the file dialog keeps
    // the old avatar, and the tab does not move.
    if (kind === 'image') choosePhoto();
    else
      onChange({ ...avatar, kind, value: kind === 'emoji' ? avatarEmojis[0] : firstLetter(name) });
  };

  // Gets undefined when no file was chosen. A photo that can't be read ends in a toast, and the
  // avatar stays, because onChange is called only after the picture is done.
  const takePhoto = async (photo: File | undefined) => {
    if (!photo) return;
    try {
      onChange({ ...avatar, kind: 'image', value: await avatarFromPhoto(photo) });
    } catch (error) {
      toast.error('Could not use that photo', errorText(error));
    }
  };

  return (
    <div className="qn-avatar-editor">
      <Avatar avatar={avatar} name={name || 'Host'} size={96} />
      <div className="qn-avatar-editor__fields">
        <Tabs
          label="Avatar type"
          variant="segmented"
          items={kinds}
          value={avatar.kind}
          onChange={chooseKind}
        />
        {avatar.kind === 'monogram' && (
          <TextField
            className="qn-avatar-editor__letters"
            label="Letters"
            maxLength={2}
            placeholder={firstLetter(name)}
            value={avatar.value}
            onChange={(value) => onChange({ ...avatar, value: value.toUpperCase() })}
          />
        )}
        {avatar.kind === 'emoji' && (
          <EmojiPicker value={avatar.value} onChange={(value) => onChange({ ...avatar, value })} />
        )}
        {avatar.kind === 'image' ? (
          <Button size="sm" icon="image-up" onClick={choosePhoto}>
            Choose another photo
          </Button>
        ) : (
          <SwatchPicker
            label="Colour"
            options={colors}
            value={avatar.color ?? ''}
            onChange={(color) => onChange({ ...avatar, color })}
          />
        )}
      </div>
      <input
        ref={file}
        type="file"
        accept="image/*"
        hidden
        onChange={({ target }) => {
          // The file is taken out before the input is cleared on the lines below; the other way
          // round there would be none to read.
          void takePhoto(target.files?.[0]);
          // The same photo can be chosen again.
          target.value = '';
        }}
      />
    </div>
  );
}

/**
 * The shared name makes these native radios one group, so the arrow keys move between them and one
 * at most is checked. A value outside the list checks none.
 */
function EmojiPicker({ value, onChange }: { value: string; onChange(emoji: string): void }) {
  return (
    <div className="qn-emojis" role="radiogroup" aria-label="Emoji">
      {avatarEmojis.map((emoji) => (
        <label key={emoji} className="qn-emojis__option">
          <input
            type="radio"
            name="avatar-emoji"
            className="qn-unseen"
            checked={emoji === value}
            onChange={() => onChange(emoji)}
          />
          {emoji}
        </label>
      ))}
    </div>
  );
}
