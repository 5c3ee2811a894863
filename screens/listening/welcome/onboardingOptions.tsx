/*
 * Draws a single choice as cards over native radio inputs, which bring the keyboard handling with
 * them. The selection belongs to the caller: value marks the checked card and onChange reports a
 * new one.
 */
import { useId } from 'react';
import { Icon, type IconName } from '@/components';
import './choice.css';

/**
 * The value serves as the React key too, so it must be unique among the options.
 */
export interface OnboardingOption<T extends string> {
  value: T;
  icon: IconName;
  title: string;
  text: string;
}

export interface OnboardingOptionsProps<T extends string> {
  options: readonly OnboardingOption<T>[];
  value: T;
  onChange(value: T): void;
  label: string;
}

/** One of a few ways to go on, each with a line on what it means. */
export function OnboardingOptions<T extends string>({
  options,
  value,
  onChange,
  label,
}: OnboardingOptionsProps<T>) {
  // Radios with the same name exclude each other, and the brain step shows two groups at once, so
  // each needs its own.
  const group = useId();
  return (
    <div className="qn-choices" role="radiogroup" aria-label={label}>
      {options.map((option) => (
        <label key={option.value} className="qn-choice">
          <input
            type="radio"
            name={group}
            className="qn-unseen"
            checked={option.value === value}
            onChange={() => onChange(option.value)}
          />
          <span className="qn-choice__icon">
            <Icon name={option.icon} size={22} />
          </span>
          <span className="qn-choice__text">
            <span className="qn-choice__title">{option.title}</span>
            <span className="qn-choice__about">{option.text}</span>
          </span>
          <ChoiceMark />
        </label>
      ))}
    </div>
  );
}

/**
 * Carries no state of its own; the host cards, which are buttons and not radios, use it too.
 */
export const ChoiceMark = () => (
  <span className="qn-choice__mark">
    <Icon name="check" size={15} strokeWidth={3} />
  </span>
);
