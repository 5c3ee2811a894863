import type { Brain } from '@/core/db';

const localPresets = ['ollama', 'lmstudio', 'llamacpp', 'vllm', 'jan', 'custom'];
const localAddress =
  /^https?:\/\/(?:localhost|127\.|10\.|192\.168\.|172\.(?:1[6-9]|2\d|3[01])\.|100\.)/i;

export function isOllama({ preset, baseUrl = '' }: Pick<Brain, 'preset' | 'baseUrl'>): boolean {
  return preset === 'ollama' || /:11434(?:\/|$)/.test(baseUrl);
}

/** A model server that people run at home: it may load for minutes, and knows fewer options. */
export function isLocalModelServer({
  preset,
  baseUrl = '',
}: Pick<Brain, 'preset' | 'baseUrl'>): boolean {
  return localPresets.includes(preset) || localAddress.test(baseUrl);
}
