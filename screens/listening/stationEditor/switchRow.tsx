import { Icon, type IconName, Toggle, type ToggleProps } from '@/components';
import './switchRow.css';

interface SwitchRowProps extends ToggleProps {
  icon: IconName;
}

/** One of several things that can be on or off. */
export function SwitchRow({ icon, ...toggle }: SwitchRowProps) {
  return (
    <div className="qn-switch-row">
      <Icon name={icon} />
      <Toggle {...toggle} />
    </div>
  );
}
