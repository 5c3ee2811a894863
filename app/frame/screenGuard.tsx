import { Component, type ReactNode } from 'react';
import { Button, EmptyState, errorText, MissingCode } from '@/components';

interface GuardProps {
  children: ReactNode;
  /** Guards the frame around the screens: Home is the way out of an address that breaks it. */
  frame?: boolean;
}

/** Keeps a broken screen from taking the frame, and the music, with it. */
export class ScreenGuard extends Component<GuardProps, { error?: unknown }> {
  override state: { error?: unknown } = {};

  static getDerivedStateFromError(error: unknown): { error: unknown } {
    return { error };
  }

  override render(): ReactNode {
    const { error } = this.state;
    const { children, frame } = this.props;
    if (error === undefined) return children;
    const again = () =>
      error instanceof MissingCode ? location.reload() : this.setState({ error: undefined });
    const startAnew = () => {
      location.hash = '#/';
      location.reload();
    };
    return (
      <EmptyState
        icon="warning"
        title={frame ? 'Tembrel could not be shown' : 'This screen could not be shown'}
        description={errorText(error)}
        actions={
          <>
            <Button onClick={again}>Try again</Button>
            {frame && <Button onClick={startAnew}>Start at Home</Button>}
          </>
        }
      />
    );
  }
}
