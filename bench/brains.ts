import type { Brain } from '@/core/db';

/** A brain that a test's model server answers for. */
export const brainAt = (url: string, more: Partial<Brain> = {}): Brain => ({
  id: 'brain-bench',
  name: 'Bench',
  kind: 'openai',
  preset: 'openai',
  model: 'bench-small',
  baseUrl: `${url}/v1`,
  transport: 'device',
  createdAt: 1,
  updatedAt: 1,
  ...more,
});
