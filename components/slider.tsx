/*
 * Renders a labelled range input and joins it to a SliderController, which tells live changes from
 * commits. Native listeners, attached once on mount, feed pointer, key and control events to the
 * controller, and its callbacks lead back to the props. The fill is drawn from `value`, so it
 * moves only when the caller passes the new value back.
 */
import {
  type ComponentProps,
  type CSSProperties,
  useEffect,
  useEffectEvent,
  useRef,
  useState,
} from 'react';
import { classNames } from './classNames';
import { SliderController, type SliderSetup } from './sliderController';
import './slider.css';

export interface SliderProps
  extends Omit<ComponentProps<'input'>, 'value' | 'onChange' | 'min' | 'max' | 'step' | 'ref'> {
  value: number;
  /** Every value on the way, for what is shown live. */
  onChange?(value: number): void;
  /** Once for each gesture, for what is expensive: seeking, saving. */
  onCommit?(value: number): void;
  min?: number;
  max?: number;
  step?: number;
  label: string;
  /** Puts the label and the value above the track. */
  showLabel?: boolean;
  /**
   * Shapes both the visible value and the one that is read out.
   */
  format?(value: number): string;
  /** Always shows the thumb; otherwise it shows where it can be grabbed. */
  thumb?: boolean;
}

export function Slider({
  value,
  onChange,
  onCommit,
  min = 0,
  max = 1,
  step = 0.01,
  label,
  showLabel,
  format = String,
  thumb,
  disabled = false,
  className,
  ...rest
}: SliderProps) {
  const [active, setActive] = useState(false);
  const input = useRef<HTMLInputElement>(null);
  // An effect event sees the props of the latest render, so listeners attached once still get the
  // current range and callbacks.
  const setup = useEffectEvent(
    (): SliderSetup => ({
      min,
      max,
      step,
      disabled,
      box: () => input.current?.getBoundingClientRect() ?? { left: 0, width: 0 },
      onChange: (next) => onChange?.(next),
      onCommit: (next) => onCommit?.(next),
      onActive: setActive,
    }),
  );

  // The empty list matters: running this again would commit and drop a gesture that is still under
  // way.
  useEffect(() => (input.current ? listen(input.current, () => setup()) : undefined), []);

  // The filled share of the track: 30 in a range from 20 to 60 gives 0.25. A range without length
  // gives 0 instead of a division by zero.
  const fill = max > min ? Math.min(1, Math.max(0, (value - min) / (max - min))) : 0;
  return (
    <div
      className={classNames(
        'qn-slider',
        thumb && 'qn-slider--thumb',
        active && 'qn-slider--active',
        disabled && 'qn-slider--disabled',
        className,
      )}
      style={{ '--fill': fill } as CSSProperties}
    >
      {showLabel && (
        <span className="qn-slider__top" aria-hidden="true">
          <span className="qn-slider__label">{label}</span>
          <span className="qn-slider__value">{format(value)}</span>
        </span>
      )}
      <span className="qn-slider__control">
        <span className="qn-slider__track" aria-hidden="true" />
        <input
          ref={input}
          className="qn-slider__input"
          type="range"
          min={min}
          max={max}
          step={step}
          value={value}
          disabled={disabled}
          aria-label={label}
          aria-valuetext={format(value)}
          // The controller listens to the control itself: React has one event where it needs two.
          onChange={() => {}}
          {...rest}
        />
      </span>
    </div>
  );
}

/** Connects a range control to a controller for as long as it is on the page. */
function listen(input: HTMLInputElement, setup: () => SliderSetup): () => void {
  const slider = new SliderController(setup);
  const gone = new AbortController();
  const { signal } = gone;
  // Holds the window listeners of one press and is replaced at the next, while `gone` lasts as
  // long as the control.
  let release = new AbortController();

  input.addEventListener('input', () => slider.input(input.valueAsNumber), { signal });
  input.addEventListener('change', () => slider.change(input.valueAsNumber), { signal });
  input.addEventListener('keyup', () => slider.keyUp(), { signal });
  input.addEventListener('blur', () => slider.blur(), { signal });
  input.addEventListener(
    'pointerdown',
    (event) => {
      // Must come first: `owning` can tell a finger or pen from the mouse only once the press is
      // recorded. Capture then keeps the moves coming when the finger slides off the track.
      slider.pointerDown(event);
      if (slider.owning) input.setPointerCapture(event.pointerId);
      release.abort();
      release = new AbortController();
      // The release may come anywhere, also outside the control.
      const end = (last: PointerEvent) => {
        // Another finger lifted elsewhere must not end this press.
        if (last.pointerId !== event.pointerId) return;
        release.abort();
        if (last.type === 'pointerup') slider.pointerUp(last);
        else slider.pointerCancel(last);
      };
      window.addEventListener('pointerup', end, { signal: release.signal });
      window.addEventListener('pointercancel', end, { signal: release.signal });
    },
    { signal },
  );
  input.addEventListener('pointermove', (event) => slider.pointerMove(event), { signal });
  // After an ordinary release the press is already gone and the controller ignores this; it counts
  // when the capture is lost midway.
  input.addEventListener('lostpointercapture', (event) => slider.pointerCancel(event), { signal });

  // preventDefault has no effect in a passive listener.
  const unlessScrolling = { signal, passive: false };
  // Before the controller sees a sideways drag, the touch is left to the browser, so the page can
  // still scroll.
  input.addEventListener(
    'touchmove',
    (event) => slider.dragging && event.cancelable && event.preventDefault(),
    unlessScrolling,
  );
  // Holds back the mouse events that a browser makes out of a touch. The quiet time keeps `owning`
  // true here, although pointerup has already ended the press.
  input.addEventListener(
    'touchend',
    (event) => slider.owning && event.cancelable && event.preventDefault(),
    unlessScrolling,
  );
  // A long press would otherwise open a menu in the middle of a gesture.
  input.addEventListener('contextmenu', (event) => slider.owning && event.preventDefault(), {
    signal,
  });

  // Committing first hands over a value that is still waiting for its timer, and clears that
  // timer.
  return () => {
    slider.commit();
    gone.abort();
    release.abort();
  };
}
