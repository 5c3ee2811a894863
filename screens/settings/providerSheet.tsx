import type { ReactNode } from 'react';
import { Button, IconButton, runAction, Sheet } from '@/components';
import './providerSheet.css';

interface ProviderSheetProps {
  open: boolean;
  onClose(): void;
  title: string;
  description: string;
  /** What is edited, as in "Delete brain". */
  noun: string;
  /** For a saved one; a new one has the way back to the choice. */
  onDelete?: () => Promise<void>;
  onBack(): void;
  onSave(): Promise<void>;
  /** Stands before Save. */
  action?: ReactNode;
  children: ReactNode;
}

/** The form of a provider: one that is added, or one that is edited. */
export function ProviderSheet({
  noun,
  onDelete,
  onBack,
  onSave,
  action,
  children,
  ...sheet
}: ProviderSheetProps) {
  return (
    <Sheet
      {...sheet}
      footer={
        <>
          {onDelete ? (
            <IconButton
              className="qn-delete-provider"
              icon="trash"
              label={`Delete ${noun}`}
              onClick={() => runAction(onDelete)}
            />
          ) : (
            <Button variant="ghost" onClick={onBack}>
              Back
            </Button>
          )}
          {action}
          <Button variant="primary" onClick={() => runAction(onSave)}>
            Save
          </Button>
        </>
      }
    >
      <div className="qn-provider-form">{children}</div>
    </Sheet>
  );
}
