import { type ReactNode, useRef } from 'react';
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
  // Each save of a new provider would make another one, and a double click is two.
  const saving = useRef(false);
  const save = async () => {
    if (saving.current) return;
    saving.current = true;
    saving.current = await runAction(onSave);
  };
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
          <Button variant="primary" onClick={save}>
            Save
          </Button>
        </>
      }
    >
      <div className="qn-provider-form">{children}</div>
    </Sheet>
  );
}
