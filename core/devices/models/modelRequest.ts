/*
 * Decides what another device may have asked of a model here, and turns the request into a call
 * that can be made. Ordinary models go through `buildModelRequest`, which matches the path against
 * a fixed table and takes address and key from this device's own provider settings. Chats on a
 * ChatGPT plan go through `parsePlanChat`, which makes no address but picks the known fields out
 * of the body. Both first insist that the provider is placed on this device, and both refuse by
 * throwing a `ServeError`.
 */
import {
  chatgptChatPath,
  isChatgptBrain,
  isLocalModel,
  type ModelProvider,
  type ProviderKind,
  placedOn,
} from '@/core/brains';
import { joinUrl } from '@/core/server';
import { type Bytes, decodeUtf8 } from '@/core/text';
import type { FetchBody, HeaderMap } from '../links/frames';
import { ServeError } from '../serveError';

type Method = FetchBody['method'];
type Calls = Record<string, Method>;

const speech: Calls = { 'audio/speech': 'POST', 'audio/voices': 'GET', models: 'GET' };
const transcription: Calls = { 'audio/transcriptions': 'POST', models: 'GET' };

/** All that another device may have asked of a model here. */
const allowedCalls: Record<ProviderKind, Record<string, Calls>> = {
  brain: {
    openai: {
      'chat/completions': 'POST',
      models: 'GET',
      '/api/tags': 'GET',
      '/api/v0/models': 'GET',
    },
    anthropic: { 'v1/messages': 'POST', 'v1/models': 'GET' },
  },
  voice: { openai: speech, 'openai-compatible': speech },
  stt: { openai: transcription, 'openai-compatible': transcription },
};

/**
 * Compared exactly, so the names have to come in lower case. Everything else is dropped, also an
 * `authorization` that the other device sent.
 */
const passedRequestHeaders = ['content-type', 'accept'];

export interface ModelCall {
  url: string;
  method: Method;
  headers: HeaderMap;
}

/** Checks a request of another device and adds what only this one knows: the address and the key. */
export function buildModelRequest(
  { provider: { kind }, method, path, headers }: FetchBody,
  provider: ModelProvider | undefined,
  me: string | undefined,
): ModelCall {
  // An unknown provider and one that runs elsewhere get the same answer. Without an id of its own,
  // this device serves nothing.
  if (!provider || !me || provider.runsOn?.deviceId !== me) {
    throw new ServeError('not_found', 'That model is not set up to run on this device');
  }
  const baseUrl = provider.baseUrl?.trim();
  // Settings are shared among the devices: behind a query, any path could stand for an allowed one.
  if (!baseUrl || /[?#]/.test(baseUrl) || !isLocalModel(kind, provider)) {
    const message = 'This device only reaches models on its own computer or network for you';
    throw new ServeError('not_allowed', message);
  }
  const [place = '', ...queries] = path.split('?');
  // A provider kind without a table gets an empty one, so each of its paths is refused.
  const calls = allowedCalls[kind][provider.kind] ?? {};
  // Own keys only: a path such as 'constructor' would otherwise find what every object inherits.
  const allowed = Object.hasOwn(calls, place) ? calls[place] : undefined;
  if (!allowed) throw new ServeError('bad_request', 'That is not a request this model takes');
  if (method !== allowed) {
    throw new ServeError('bad_request', `${method} is not how this model takes that request`);
  }
  // Further question marks are put back as part of the query. From 'models?limit=5?x' comes the
  // value '5?x', which the check below refuses.
  const query = new URLSearchParams(queries.join('?'));
  for (const [name, value] of query) {
    // Only `limit` with one to four digits passes, so 9999 is the highest.
    if (name === 'limit' && /^\d{1,4}$/.test(value)) continue;
    const message = 'That request has parameters this device does not pass on';
    throw new ServeError('bad_request', message);
  }
  const address = place.startsWith('/') ? new URL(baseUrl).origin + place : joinUrl(baseUrl, place);
  const passed = Object.entries(headers).filter(([name]) => passedRequestHeaders.includes(name));
  return {
    url: queries.length > 0 ? `${address}?${query}` : address,
    method,
    headers: { ...Object.fromEntries(passed), ...keyHeaders(provider) },
  };
}

/**
 * Anthropic gets its version header with or without a key; the other kinds get a bearer token, or
 * nothing when no key is set.
 */
function keyHeaders({ kind, apiKey }: ModelProvider): HeaderMap {
  if (kind !== 'anthropic') return apiKey ? { authorization: `Bearer ${apiKey}` } : {};
  return { ...(apiKey && { 'x-api-key': apiKey }), 'anthropic-version': '2023-06-01' };
}

/** A chat that this computer runs on the listener's ChatGPT plan. */
export interface PlanChat {
  brain: { kind: 'chatgpt'; model: string };
  system: string;
  messages: unknown[];
  tools?: unknown[];
  json?: true;
}

export function parsePlanChat(
  { provider: { kind }, method, path }: FetchBody,
  provider: ModelProvider | undefined,
  me: string | undefined,
  body: Bytes,
): PlanChat {
  // Holds the provider's placement when all parts are true, which is why its `deviceId` can be
  // compared next.
  const isHere = provider && isChatgptBrain(kind, provider) && placedOn(kind, provider);
  if (!isHere || !me || isHere.deviceId !== me) {
    throw new ServeError('not_found', 'That brain is not set up to run on this computer');
  }
  if (method !== 'POST' || path !== chatgptChatPath) {
    throw new ServeError('bad_request', 'That is not a request this brain takes');
  }
  if (!provider.model) {
    throw new ServeError('not_found', 'That brain has no model picked on this computer');
  }
  // A body that can't be read gives no fields, so it fails below for want of `messages`.
  const { system = '', messages, tools, json } = readObject(body);
  const fits =
    typeof system === 'string' &&
    Array.isArray(messages) &&
    (tools === undefined || Array.isArray(tools));
  if (!fits) throw new ServeError('bad_request', 'That is not a chat this brain takes');
  // Built field by field, so extra fields of the request go no further. The model is the one set
  // here, whatever the body names.
  return {
    brain: { kind: 'chatgpt', model: provider.model },
    system,
    messages,
    ...(tools && { tools }),
    ...(json === true && { json }),
  };
}

/**
 * `Object` turns a parsed null into an empty object and wraps plain values, so the caller can take
 * fields from whatever the JSON held.
 */
function readObject(body: Bytes): Record<string, unknown> {
  try {
    return Object(JSON.parse(decodeUtf8(body)));
  } catch {
    return {};
  }
}
