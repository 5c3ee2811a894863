import { Button, IconButton } from '@/components';
import { callStateStore, isInCall, startCall } from '@/stores';
import './callButtons.css';

interface CallButtonsProps {
  variant: 'bar' | 'mini' | 'sheet' | 'hero' | 'icons';
}

const label = 'Call the station';

/** The ways to reach the hosts. */
export function CallButtons({ variant }: CallButtonsProps) {
  const inCall = callStateStore(isInCall);
  const press = { disabled: inCall, onClick: () => void startCall() };
  if (variant !== 'sheet' && variant !== 'hero')
    return <IconButton icon="phone" label={label} variant="solid" size="sm" {...press} />;
  return (
    <Button
      className="qn-call-button"
      icon="phone"
      size={variant === 'hero' ? 'lg' : 'sm'}
      aria-label={label}
      {...press}
    >
      {variant === 'hero' && <span className="qn-call-button__long">{label}</span>}
      <span className="qn-call-button__short">Call</span>
    </Button>
  );
}
