import { Component, type ReactNode } from 'react';
import { Button, EmptyState, errorText } from '@/components';

/** Keeps a broken screen from taking the frame, and the music, with it. */
export class ScreenGuard extends Component<{ children: ReactNode }, { error?: unknown }> {
  override state: { error?: unknown } = {};

  static getDerivedStateFromError(error: unknown): { error: unknown } {
    return { error };
  }

  override render(): ReactNode {
    if (this.state.error === undefined) return this.props.children;
    return (
      <EmptyState
        icon="warning"
        title="This screen could not be shown"
        description={errorText(this.state.error)}
        actions={<Button onClick={() => this.setState({ error: undefined })}>Try again</Button>}
      />
    );
  }
}
