import type { ReactNode } from 'react';
import { classNames, Icon, type IconName, platformIcons } from '@/components';
import type { Platform } from './deviceTexts';
import './deviceTile.css';

interface DeviceTileProps {
  /** An icon's name in place of a platform stands for no device in particular. */
  platform: Platform | IconName;
  /** With it, a dot says whether the device can be reached. */
  online?: boolean;
  size?: 'sm' | 'md' | 'lg';
  tone?: 'neutral' | 'signal' | 'pending';
}

const iconSizes = { sm: 16, md: 20, lg: 24 };

/** The text beside it names the device. */
export function DeviceTile({ platform, online, size = 'md', tone = 'neutral' }: DeviceTileProps) {
  const icon = platform in platformIcons ? platformIcons[platform as Platform] : platform;
  return (
    <span
      className={`qn-device-tile qn-device-tile--${size} qn-device-tile--${tone}`}
      aria-hidden="true"
    >
      <Icon name={icon as IconName} size={iconSizes[size]} />
      {online !== undefined && <Dot online={online} />}
    </span>
  );
}

const Dot = ({ online }: { online: boolean }) => (
  <i className={classNames('qn-presence__dot', online && 'qn-presence__dot--lit')} />
);

export function Presence({ online = false, children }: { online?: boolean; children: ReactNode }) {
  return (
    <span className="qn-presence">
      <Dot online={online} />
      {children}
    </span>
  );
}
