/*
 * Holds a fixed catalogue of presets for brains and finds them by id. Two builders fill in what
 * the cloud entries and the local servers have in common, and the entries that fit neither are
 * written out in full. Whatever an entry passes as extras is spread last and so wins over the
 * builder's defaults.
 */
import type { Brain } from '@/core/db';

export interface BrainPreset {
  /**
   * Must be unique: the lookup returns the first match, so a later duplicate could not be found.
   */
  id: string;
  name: string;
  /**
   * Extract keeps only kinds that Brain itself has. If Brain drops one, it leaves this union
   * without an error here, and the entries that use it stop compiling.
   */
  kind: Extract<Brain['kind'], 'tembrel' | 'chatgpt' | 'openai' | 'anthropic'>;
  /** Empty where there is none, or the listener types it. */
  baseUrl: string;
  /**
   * Empty where no model is named up front, as for the ChatGPT plan, the custom entry and the
   * local servers other than Ollama.
   */
  defaultModel: string;
  /** Runs on the listener's own computer or network. */
  local: boolean;
  keyRequired: boolean;
  /**
   * Not derived from `local`: the custom entry is grouped with the local servers although its
   * `local` is false, as its address is still empty and may turn out to be anywhere.
   */
  group: 'included' | 'plan' | 'cloud' | 'local';
  note?: string;
  /** Where the listener gets a key. */
  keyUrl?: string;
}

/**
 * The five leading parameters are all strings, so swapping `baseUrl` and `keyUrl` would still
 * compile. The kind is `openai` unless `more` replaces it, as the Anthropic entry does.
 */
const cloud = (
  id: string,
  name: string,
  baseUrl: string,
  defaultModel: string,
  keyUrl: string,
  more: Partial<BrainPreset> = {},
): BrainPreset => ({
  id,
  name,
  kind: 'openai',
  baseUrl,
  defaultModel,
  local: false,
  keyRequired: true,
  group: 'cloud',
  keyUrl,
  ...more,
});

/** A model server on this computer. */
const local = (
  id: string,
  name: string,
  port: number,
  more: Partial<BrainPreset> = {},
): BrainPreset => ({
  id,
  name,
  kind: 'openai',
  baseUrl: `http://localhost:${port}/v1`,
  defaultModel: '',
  local: true,
  keyRequired: false,
  group: 'local',
  ...more,
});

/**
 * Base addresses are not uniform: OpenAI's includes /v1 while Anthropic's stops at the host, so
 * the path to append depends on the kind. A local entry gets its address from its port: 11434
 * gives localhost:11434/v1.
 */
export const brainPresets: readonly BrainPreset[] = [
  {
    id: 'tembrel',
    name: 'Tembrel AI',
    kind: 'tembrel',
    baseUrl: '',
    defaultModel: 'tembrel',
    local: false,
    keyRequired: false,
    group: 'included',
  },
  {
    id: 'chatgpt',
    name: 'ChatGPT plan',
    kind: 'chatgpt',
    baseUrl: '',
    defaultModel: '',
    local: false,
    keyRequired: false,
    group: 'plan',
    note: 'Use your paid ChatGPT plan (Plus, Pro). No API key.',
  },
  cloud(
    'openai',
    'OpenAI',
    'https://api.openai.com/v1',
    'gpt-4o-mini',
    'https://platform.openai.com/api-keys',
  ),
  cloud(
    'anthropic',
    'Anthropic Claude',
    'https://api.anthropic.com',
    'claude-haiku-4-5',
    'https://console.anthropic.com/settings/keys',
    { kind: 'anthropic' },
  ),
  cloud('xai', 'xAI Grok', 'https://api.x.ai/v1', 'grok-3-mini', 'https://console.x.ai'),
  cloud(
    'gemini',
    'Google Gemini',
    'https://generativelanguage.googleapis.com/v1beta/openai',
    'gemini-2.5-flash',
    'https://aistudio.google.com/apikey',
    { note: 'Uses Gemini’s OpenAI-compatible endpoint.' },
  ),
  cloud(
    'meta',
    'Meta Llama API',
    'https://api.llama.com/compat/v1',
    'Llama-3.3-70B-Instruct',
    'https://llama.developer.meta.com',
  ),
  cloud(
    'openrouter',
    'OpenRouter',
    'https://openrouter.ai/api/v1',
    'openai/gpt-4o-mini',
    'https://openrouter.ai/settings/keys',
    { note: 'One key, hundreds of models.' },
  ),
  cloud(
    'groq',
    'Groq',
    'https://api.groq.com/openai/v1',
    'llama-3.3-70b-versatile',
    'https://console.groq.com/keys',
    { note: 'Very fast replies.' },
  ),
  cloud(
    'mistral',
    'Mistral',
    'https://api.mistral.ai/v1',
    'mistral-small-latest',
    'https://console.mistral.ai/api-keys',
  ),
  cloud(
    'deepseek',
    'DeepSeek',
    'https://api.deepseek.com/v1',
    'deepseek-chat',
    'https://platform.deepseek.com/api_keys',
  ),
  cloud(
    'together',
    'Together AI',
    'https://api.together.xyz/v1',
    'meta-llama/Llama-3.3-70B-Instruct-Turbo',
    'https://api.together.ai/settings/api-keys',
  ),
  cloud(
    'fireworks',
    'Fireworks',
    'https://api.fireworks.ai/inference/v1',
    'accounts/fireworks/models/llama-v3p3-70b-instruct',
    'https://app.fireworks.ai/settings/users/api-keys',
  ),
  local('ollama', 'Ollama', 11434, {
    defaultModel: 'llama3.2',
    note: 'Runs on your computer or LAN. Use its address, e.g. http://192.168.1.20:11434/v1.',
  }),
  local('lmstudio', 'LM Studio', 1234, {
    note: 'Start the local server in LM Studio and turn on CORS.',
  }),
  local('llamacpp', 'llama.cpp server', 8080),
  local('vllm', 'vLLM', 8000),
  local('jan', 'Jan', 1337),
  {
    id: 'custom',
    name: 'Custom (OpenAI-compatible)',
    kind: 'openai',
    baseUrl: '',
    defaultModel: '',
    local: false,
    keyRequired: false,
    group: 'local',
    note: 'Any server that speaks the OpenAI chat completions API.',
  },
];

/**
 * An undefined or unknown id gives undefined, so callers need not check the id first but must
 * check the result.
 */
export const findBrainPreset = (id: string | undefined): BrainPreset | undefined =>
  brainPresets.find((preset) => preset.id === id);
