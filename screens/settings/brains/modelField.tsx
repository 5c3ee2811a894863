/*
 * Lets a brain's model be typed by name until a list has been loaded from its server, and picked
 * from that list afterwards. The model itself belongs to the caller: edits go out as functions
 * from the old name to the new, while the list and the loading flag stay here.
 */
import { useEffect, useRef, useState } from 'react';
import { Button, errorText, Select, TextField, toast } from '@/components';
import { listBrainModels } from '@/core/brains';
import type { Brain } from '@/core/db';
import { modelAfterLoading } from './brainDraft';

interface ModelFieldProps {
  /** As edited. */
  brain: Brain;
  defaultModel?: string;
  onChange(change: (model: string) => string): void;
}

/** The model by its name, or out of those that the server offers. */
export function ModelField({ brain, defaultModel, onChange }: ModelFieldProps) {
  const { model } = brain;
  const [models, setModels] = useState<readonly string[]>([]);
  const [loading, setLoading] = useState(false);
  const leaving = useRef<AbortController>(undefined);
  // Leaving the page aborts a request still under way, and `load` then stays silent.
  useEffect(() => () => leaving.current?.abort(), []);

  const load = async () => {
    leaving.current = new AbortController();
    const { signal } = leaving.current;
    setLoading(true);
    try {
      const found = await listBrainModels(brain, { signal });
      if (signal.aborted) return;
      setModels(found);
      // Works from the model at the time of the answer, as it may have been edited during the
      // request.
      onChange((model) => modelAfterLoading(model, found, defaultModel));
      if (!found.length) {
        toast({
          title: 'No models found',
          description: 'The server answered but listed no models.',
        });
      }
    } catch (error) {
      if (!signal.aborted) toast.error('Could not list models', errorText(error));
    } finally {
      setLoading(false);
    }
  };

  const change = (model: string) => onChange(() => model);
  // A model that the server didn't list stays selectable: with `a` set and `b`, `c` loaded, the
  // options are `a`, `b`, `c`. An empty model adds none.
  const ids = model && !models.includes(model) ? [model, ...models] : models;
  return (
    <div className="qn-field-row">
      {models.length > 0 ? (
        <Select
          label="Model"
          value={model}
          options={ids.map((id) => ({ value: id, label: id }))}
          onChange={change}
        />
      ) : (
        <TextField
          label="Model"
          placeholder="gpt-4o-mini, llama3.2 ..."
          spellCheck={false}
          value={model}
          onChange={change}
        />
      )}
      <Button icon="list-restart" loading={loading} onClick={load}>
        Load models
      </Button>
    </div>
  );
}
