import { Component, type ReactNode } from 'react';
import { Button, EmptyState, errorText, MissingCode } from '@/components';

/** Keeps a broken screen from taking the frame, and the music, with it. */
export class ScreenGuard extends Component<{ children: ReactNode }, { error?: unknown }> {
  override state: { error?: unknown } = {};

  static getDerivedStateFromError(error: unknown): { error: unknown } {
    return { error };
  }

  override render(): ReactNode {
    const { error } = this.state;
    if (error === undefined) return this.props.children;
    const again = () =>
      error instanceof MissingCode ? location.reload() : this.setState({ error: undefined });
    return (
      <EmptyState
        icon="warning"
        title="This screen could not be shown"
        description={errorText(error)}
        actions={<Button onClick={again}>Try again</Button>}
      />
    );
  }
}
