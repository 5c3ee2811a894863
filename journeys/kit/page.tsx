/*
 * Puts a set of shared components on one page for a script to drive, with the state of the sheets
 * and the slider held in Page. Slider moves and commits are pushed to an array on window, and a
 * delete waits until a function on window is called. Songs, a component of its own, loads through
 * useAsync from a quick, a slow and a failing answer, picked by button.
 */
import '@/components/base.css';
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import {
  Button,
  ConfirmSheet,
  CopyButton,
  errorText,
  Sheet,
  Slider,
  TextField,
  Toaster,
  useAsync,
} from '@/components';

/** What the journey did, for it to read. It also says when the host is forgotten. */
const log: string[] = [];
// Window gets the array itself, so later pushes show up there. Putting a new array in its place
// would cut that tie.
Object.assign(window, { log });

/** What each server answers, and after how many milliseconds. */
const answers = {
  near: { ms: 20, songs: () => '12 songs' },
  far: { ms: 400, songs: () => '90 songs' },
  broken: {
    ms: 20,
    songs: () => {
      // This is thrown after the wait, inside the async function, so it reaches useAsync as a
      // rejection and not as an error while rendering.
      throw new Error('No answer');
    },
  },
};

function Songs() {
  const [server, setServer] = useState<keyof typeof answers>('near');
  // A change of server starts another load, and the older timer still runs. With far pressed and
  // near 100 ms later, near ends at about 120 ms and far at 400.
  const { data, error, loading } = useAsync(async () => {
    const { ms, songs } = answers[server];
    await new Promise((resolve) => setTimeout(resolve, ms));
    return songs();
  }, [server]);
  return (
    <div>
      {(['near', 'far', 'broken'] as const).map((name) => (
        <Button key={name} onClick={() => setServer(name)}>
          {name}
        </Button>
      ))}
      <output>{[data, error ? errorText(error) : '', loading ? '…' : ''].join('')}</output>
    </div>
  );
}

function Page() {
  const [open, setOpen] = useState(false);
  const [asking, setAsking] = useState(false);
  const [level, setLevel] = useState(0.5);

  const forget = async () => {
    // Stays pending until window.forgotten() is called, which keeps the sheet open with its
    // confirmation under way. A second confirm would overwrite the function of the first.
    await new Promise((resolve) => Object.assign(window, { forgotten: resolve }));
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
      <Songs />
      <Toaster />
    </main>
  );
}

const root = document.getElementById('root');
if (root) createRoot(root).render(<Page />);
