import { Button, SaveBar } from '@/components';
import './editorEnd.css';

interface EditorEndProps {
  what: 'host' | 'station';
  isNew: boolean;
  dirty: boolean;
  onRemove(): void;
  /** Missing when nothing is stored any more. */
  onDiscard?: () => void;
  onSave(): void;
}

/** How an editor ends: its record is deleted, or the changes are kept. */
export function EditorEnd({ what, isNew, dirty, onRemove, onDiscard, onSave }: EditorEndProps) {
  if (isNew) {
    return (
      <SaveBar>
        <Button variant="primary" onClick={onSave}>
          Create {what}
        </Button>
      </SaveBar>
    );
  }
  return (
    <>
      <Button className="qn-editor-delete" variant="ghost" icon="trash" onClick={onRemove}>
        Delete {what}
      </Button>
      {dirty && (
        <SaveBar note="Unsaved changes">
          {onDiscard && (
            <Button variant="ghost" onClick={onDiscard}>
              Discard
            </Button>
          )}
          <Button variant="primary" onClick={onSave}>
            Save
          </Button>
        </SaveBar>
      )}
    </>
  );
}
