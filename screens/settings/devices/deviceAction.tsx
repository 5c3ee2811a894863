import { useState } from 'react';
import { Icon } from '@/components';
import { devicesErrorText } from './deviceTexts';
import './deviceAction.css';

export interface DeviceAction {
  /** The word of the action that runs. */
  busy?: string;
  error?: string;
  /** Whether it went well. */
  run(word: string, action: () => Promise<unknown>): Promise<boolean>;
}

/** What the buttons of one view do, one at a time, and how the last one went. */
export function useDeviceAction(): DeviceAction {
  const [state, setState] = useState<Pick<DeviceAction, 'busy' | 'error'>>({});
  const run = async (busy: string, action: () => Promise<unknown>) => {
    setState({ busy });
    try {
      await action();
      setState({});
      return true;
    } catch (error) {
      setState({ error: devicesErrorText(error) });
      return false;
    }
  };
  return { ...state, run };
}

export const DevicesErrorLine = ({ error }: Pick<DeviceAction, 'error'>) =>
  error && (
    <p className="qn-devices-error" role="alert">
      <Icon name="circle-alert" size={16} />
      {error}
    </p>
  );
