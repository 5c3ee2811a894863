/** The part of a pointer event that a slider looks at. */
export interface SliderPointer {
  pointerId: number;
  pointerType: string;
  clientX: number;
  clientY: number;
}

export interface SliderSetup {
  min: number;
  max: number;
  step: number;
  disabled: boolean;
  /** Where the control lies now. */
  box(): { left: number; width: number };
  onChange(value: number): void;
  onCommit(value: number): void;
  /** A finger or pen is on the slider, or no longer. */
  onActive(active: boolean): void;
}

interface Press extends SliderPointer {
  /** The mouse is left to the control; the values under a finger or pen are worked out here. */
  owned: boolean;
  dragging: boolean;
  /** How far from its start the pointer has been. */
  reach: number;
}

const thumbWidth = 14;

const heldMs = 5000;
const idleMs = 600;
const mouseReleaseMs = 150;
/** The control sends its own late events after a touch; they would undo it. */
const quietMs = 500;
const dragStart = 8;
const tapReach = 16;

/**
 * Turns pointer, keyboard and control events into many changes and one commit for each gesture. A
 * vertical swipe over the slider stays a scroll.
 */
export class SliderController {
  private pending: number | undefined;
  private press: Press | undefined;
  private quietUntil = 0;
  private timer: ReturnType<typeof setTimeout> | undefined;

  constructor(private readonly setup: () => SliderSetup) {}

  /** True while a finger or pen decides the value, and the control's own events are ignored. */
  get owning(): boolean {
    return this.press?.owned === true || Date.now() < this.quietUntil;
  }

  get dragging(): boolean {
    return this.press?.owned === true && this.press.dragging;
  }

  input(value: number): void {
    if (!this.owning) this.pick(value);
  }

  change(value: number): void {
    if (this.owning) return;
    this.pending ??= value;
    this.commit();
  }

  keyUp(): void {
    if (!this.press) this.commit();
  }

  blur(): void {
    if (!this.press?.owned) this.commit();
  }

  pointerDown(pointer: SliderPointer): void {
    if (this.setup().disabled) return;
    this.commit();
    const owned = pointer.pointerType !== 'mouse';
    const { pointerId, pointerType, clientX, clientY } = pointer;
    this.press = { pointerId, pointerType, clientX, clientY, owned, dragging: false, reach: 0 };
    if (owned) this.setup().onActive(true);
    this.commitIn(heldMs);
  }

  pointerMove(pointer: SliderPointer): void {
    const press = this.pressOf(pointer);
    if (!press?.owned) return;
    const across = Math.abs(pointer.clientX - press.clientX);
    const along = Math.abs(pointer.clientY - press.clientY);
    press.reach = Math.max(press.reach, Math.hypot(across, along));
    press.dragging ||= across >= dragStart && across >= along;
    if (press.dragging) this.pick(this.valueAt(pointer.clientX));
  }

  pointerUp(pointer: SliderPointer): void {
    const press = this.pressOf(pointer);
    if (!press) return;
    this.press = undefined;
    if (!press.owned) {
      if (this.pending !== undefined) this.commitIn(mouseReleaseMs);
      return;
    }
    this.disown();
    const reach = Math.hypot(pointer.clientX - press.clientX, pointer.clientY - press.clientY);
    const tapped = Math.max(press.reach, reach) < tapReach;
    if (press.dragging) this.pick(this.valueAt(pointer.clientX));
    else if (tapped) this.pick(this.valueAt(press.clientX));
    this.commit();
  }

  /** The browser took the pointer, most often to scroll the page. */
  pointerCancel(pointer: SliderPointer): void {
    const press = this.pressOf(pointer);
    if (!press) return;
    this.press = undefined;
    if (press.owned) {
      this.disown();
      if (!press.dragging) this.pending = undefined;
    }
    this.commit();
  }

  commit(): void {
    clearTimeout(this.timer);
    const value = this.pending;
    this.pending = undefined;
    if (value !== undefined) this.setup().onCommit(value);
  }

  private pressOf(pointer: SliderPointer): Press | undefined {
    return pointer.pointerId === this.press?.pointerId ? this.press : undefined;
  }

  private disown(): void {
    this.quietUntil = Date.now() + quietMs;
    this.setup().onActive(false);
  }

  private pick(value: number): void {
    this.pending = value;
    this.setup().onChange(value);
    this.commitIn(this.press ? heldMs : idleMs);
  }

  private commitIn(ms: number): void {
    clearTimeout(this.timer);
    this.timer = setTimeout(() => this.commit(), ms);
  }

  private valueAt(x: number): number {
    const { min, max, step, box } = this.setup();
    const { left, width } = box();
    const fraction = (x - left - thumbWidth / 2) / Math.max(1, width - thumbWidth);
    return snap(min + Math.min(1, Math.max(0, fraction)) * (max - min), min, max, step);
  }
}

/** Rounded to 10 decimals, so that 0.1 + 0.2 is 0.3. */
function snap(value: number, min: number, max: number, step: number): number {
  const stepped = step > 0 ? min + Math.round((value - min) / step) * step : value;
  return Math.min(max, Math.max(min, Number(stepped.toFixed(10))));
}
