import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { Button, ConfirmSheet, CopyButton, Sheet, Slider, TextField, Toaster } from '@/components';

/** What the journey did, for it to read. */
const log: string[] = [];
Object.assign(window, { log });

function Page() {
  const [open, setOpen] = useState(false);
  const [asking, setAsking] = useState(false);
  const [level, setLevel] = useState(0.5);

  const forget = async () => {
    await new Promise((resolve) => setTimeout(resolve, 600));
    setAsking(false);
  };
  return (
    <main style={{ padding: 40, height: 3000 }}>
      <Slider
        label="Volume"
        value={level}
        onChange={(value) => {
          log.push(`change ${value}`);
          setLevel(value);
        }}
        onCommit={(value) => log.push(`commit ${value}`)}
      />
      <CopyButton text="seven words that are shown only once" />
      <Button onClick={() => setOpen(true)}>Edit host</Button>
      <Sheet
        open={open}
        onClose={() => setOpen(false)}
        title="Edit host"
        footer={<Button onClick={() => setAsking(true)}>Delete host</Button>}
      >
        <TextField label="Name" autoFocus />
      </Sheet>
      <ConfirmSheet
        open={asking}
        onClose={() => setAsking(false)}
        title="Delete this host?"
        confirmLabel="Delete"
        danger
        onConfirm={forget}
      />
      <Toaster />
    </main>
  );
}

const root = document.getElementById('root');
if (root) createRoot(root).render(<Page />);
