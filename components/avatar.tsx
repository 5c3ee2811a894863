/*
 * Draws a person as a photo, an emoji or initials on two colours, and several people as a row.
 * `Avatar` tries the photo first and falls back to text when there is none or it fails to load.
 * `AvatarStack` passes each person to `Avatar` and marks the one who speaks.
 */
import { type ComponentProps, type CSSProperties, useState } from 'react';
import type { HostAvatar } from '@/core/db';
import { classNames } from './classNames';
import { inkOn, mix } from './ink';
import { avatarColors, defaultAvatarColor, initials } from './palette';
import './avatar.css';

export interface AvatarProps extends Omit<ComponentProps<'span'>, 'children'> {
  avatar?: HostAvatar;
  name: string;
  /** Pixels. */
  size?: number;
  shape?: 'circle' | 'square';
  /** A ring that pulses while the host talks. */
  speaking?: boolean;
  /** Where the photo lies, when the avatar itself does not hold it. */
  imageUrl?: string;
}

export function Avatar({
  avatar,
  name,
  size = 40,
  shape = 'circle',
  speaking,
  imageUrl,
  className,
  style,
  ...rest
}: AvatarProps) {
  // Holds the address that failed, not just a flag, so a different photo is tried again without a
  // reset.
  const [broken, setBroken] = useState('');
  const photo = avatar?.kind === 'image' ? imageUrl || avatar.value : '';
  const colors = avatarColors(avatar?.color || defaultAvatarColor(name));
  const names = classNames(
    'qn-avatar',
    `qn-avatar--${shape}`,
    speaking && 'qn-avatar--speaking',
    className,
  );
  // The caller's `style` comes last and can replace these variables. The ink is chosen for the
  // midpoint of the two colours, as the text lies across both.
  const look = {
    '--size': `${size}px`,
    '--from': colors[0],
    '--to': colors[1],
    '--ink': inkOn(mix(...colors, 0.5)),
    ...style,
  } as CSSProperties;

  if (photo && photo !== broken) {
    return (
      <span className={names} style={look} {...rest}>
        <img className="qn-avatar__photo" src={photo} alt={name} onError={() => setBroken(photo)} />
      </span>
    );
  }
  // An image's value is an address, so it never shows as text. A value of nothing but spaces is
  // trimmed to nothing and gives way to the initials.
  const value = avatar && avatar.kind !== 'image' ? avatar.value.trim() : '';
  return (
    <span
      className={classNames(names, avatar?.kind === 'emoji' && 'qn-avatar--emoji')}
      style={look}
      role="img"
      aria-label={name}
      {...rest}
    >
      {value || initials(name)}
    </span>
  );
}

export interface AvatarStackProps extends Omit<ComponentProps<'span'>, 'children'> {
  people: readonly { id: string; name: string; avatar?: HostAvatar }[];
  size?: number;
  /**
   * People past this number are left out without a count: of five, the first four show, even if
   * the fifth is speaking.
   */
  max?: number;
  speakingId?: string;
}

export function AvatarStack({
  people,
  size = 28,
  max = 4,
  speakingId,
  className,
  ...rest
}: AvatarStackProps) {
  return (
    <span className={classNames('qn-avatar-stack', className)} {...rest}>
      {people.slice(0, max).map(({ id, name, avatar }) => (
        <Avatar key={id} name={name} avatar={avatar} size={size} speaking={id === speakingId} />
      ))}
    </span>
  );
}
