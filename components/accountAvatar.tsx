import { useState } from 'react';
import { Avatar } from './avatar';
import './accountAvatar.css';

export interface AccountAvatarProps {
  name: string;
  url?: string;
  /** Pixels. */
  size?: number;
}

/** The signed-in listener's picture, or their initials, beside a text that says who or what it is. */
export function AccountAvatar({ name, url, size = 40 }: AccountAvatarProps) {
  const [broken, setBroken] = useState<string>();
  if (!url || url === broken) {
    return (
      <Avatar
        name={name}
        avatar={{ kind: 'monogram', value: '', color: 'graphite' }}
        size={size}
        aria-hidden="true"
      />
    );
  }
  return (
    <img
      className="qn-account-avatar"
      src={url}
      alt=""
      width={size}
      height={size}
      referrerPolicy="no-referrer"
      onError={() => setBroken(url)}
    />
  );
}
