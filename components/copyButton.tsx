import { useEffect, useState } from 'react';
import { Button } from './button';
import { toast } from './toast';

export interface CopyButtonProps {
  text: string;
  label?: string;
  /** Tells it from others like it, for who can't see what it stands beside. */
  of?: string;
  /** Has the focus when its sheet opens. */
  'data-autofocus'?: boolean;
}

const copiedMs = 1600;

/** Says "Copied" only when the text is in the clipboard: what it copies may be shown just once. */
export function CopyButton({ text, label = 'Copy', of, ...more }: CopyButtonProps) {
  const [copiedAt, setCopiedAt] = useState(0);

  useEffect(() => {
    if (!copiedAt) return;
    const back = setTimeout(() => setCopiedAt(0), copiedMs);
    return () => clearTimeout(back);
  }, [copiedAt]);

  const copy = async () => {
    if (await copyText(text)) setCopiedAt(Date.now());
    else toast.error('Could not copy', 'Select the text and copy it by hand.');
  };

  const shown = copiedAt ? 'Copied' : label;
  return (
    <Button
      size="sm"
      icon={copiedAt ? 'check' : 'copy'}
      onClick={copy}
      aria-live="polite"
      aria-label={of && `${shown}: ${of}`}
      {...more}
    >
      {shown}
    </Button>
  );
}

async function copyText(text: string): Promise<boolean> {
  try {
    await navigator.clipboard.writeText(text);
    return true;
  } catch {
    return copyByCommand(text);
  }
}

/** For pages without the clipboard, such as a server on the home network without https. */
function copyByCommand(text: string): boolean {
  const before = document.activeElement;
  const area = document.createElement('textarea');
  area.value = text;
  area.className = 'qn-unseen';
  // Beside the button, since an open sheet keeps the focus inside itself.
  (before?.parentElement ?? document.body).append(area);
  area.select();
  try {
    return document.execCommand('copy');
  } catch {
    return false;
  } finally {
    area.remove();
    if (before instanceof HTMLElement) before.focus();
  }
}
