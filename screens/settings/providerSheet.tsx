import { type ReactNode, useEffect, useRef } from 'react';
import { Button, IconButton, runAction, Sheet } from '@/components';
import { useOneAction } from './oneAction';
import './providerSheet.css';

interface ProviderFormProps {
  /** What is edited, as in "Delete brain". */
  noun: string;
  /** For a saved one; a new one has the way back to the choice. */
  onDelete?: () => Promise<void>;
  onBack(): void;
  onSave(): Promise<void>;
  /** While something without which nothing can be saved is missing. */
  incomplete?: boolean;
  /** Stands before Save. */
  action?: ReactNode;
}

interface ProviderSheetProps {
  open: boolean;
  onClose(): void;
  title: string;
  description: string;
  /** What can be done with the provider; nothing while it is still to be chosen. */
  form?: ProviderFormProps;
  children: ReactNode;
}

/** Where a provider is chosen, then added or edited. */
export function ProviderSheet({ form, children, ...sheet }: ProviderSheetProps) {
  return (
    <Sheet {...sheet} footer={form && <FormButtons {...form} />}>
      <SheetView key={form ? 'form' : 'choice'}>{children}</SheetView>
    </Sheet>
  );
}

/** One of the views that take each other's place in a sheet. */
function SheetView({ children }: { children: ReactNode }) {
  const view = useRef<HTMLDivElement>(null);
  useEffect(() => {
    view.current?.parentElement?.scrollTo(0, 0);
    // The pressed button went with its view: the keyboard goes on from here.
    if (document.activeElement === document.body) view.current?.focus({ preventScroll: true });
  }, []);
  return (
    <div className="qn-provider-view" ref={view} tabIndex={-1}>
      {children}
    </div>
  );
}

function FormButtons({ noun, onDelete, onBack, onSave, incomplete, action }: ProviderFormProps) {
  const run = useOneAction();
  return (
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
      <Button variant="primary" disabled={incomplete} onClick={() => run(onSave)}>
        Save
      </Button>
    </>
  );
}
