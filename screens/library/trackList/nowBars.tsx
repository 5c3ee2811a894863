import { classNames } from '@/components';
import './nowBars.css';

/** Marks the song on air; the bars stand still while it is paused. */
export const NowBars = ({ playing }: { playing: boolean }) => (
  <span
    className={classNames('qn-bars', playing && 'qn-bars--playing')}
    role="img"
    aria-label={playing ? 'Playing' : 'Paused'}
  >
    <i />
    <i />
    <i />
  </span>
);
