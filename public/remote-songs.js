// The offline worker's other part: it streams songs of the listener's other devices to the page's
// player. The page reads them over its link; here they become answers to the player's requests.
self.tbRemote = (() => {
  const PREFIX = '/_tb_remote/';
  /** Of the messages between page and worker. The address that loads this file names it too. */
  const VERSION = 2;
  /** The page and the other device give up earlier, each with a reason of its own. */
  const HEAD_TIMEOUT_MS = 30_000;

  function parseRemotePath(path) {
    const parts = path.startsWith(PREFIX) ? path.slice(PREFIX.length).split('/') : [];
    if (parts.length !== 2) return null;
    try {
      const [device, song] = parts.map(decodeURIComponent);
      const isId = (text) => text && !/^\.{1,2}$|[/\\]/.test(text);
      return isId(device) && isId(song) ? { device, song } : null;
    } catch {
      return null;
    }
  }

  /** Only the one form that players use; anything else is answered with the whole song. */
  function parseRange(header) {
    const match = /^bytes *= *(\d+) *- *(\d*)$/i.exec(header?.trim() ?? '');
    if (!match) return null;
    const start = Number(match[1]);
    const end = match[2] ? Number(match[2]) : undefined;
    if (!Number.isSafeInteger(start)) return null;
    if (end === undefined) return { start };
    return Number.isSafeInteger(end) && end >= start ? { start, end } : null;
  }

  function headers({ total, start, end, mime }, ranged) {
    return {
      // The answer stands on the app's own origin: a page must not come in as a song. Of several
      // types, between commas, some browsers take the last one.
      'Content-Type': /^(audio|video)\/[\w.+; ="-]+$/i.test(mime)
        ? mime
        : 'application/octet-stream',
      'X-Content-Type-Options': 'nosniff',
      'Content-Length': String(Math.max(0, end - start + 1)),
      'Accept-Ranges': 'bytes',
      'Cache-Control': 'no-store',
      ...(ranged && { 'Content-Range': `bytes ${start}-${end}/${total}` }),
    };
  }

  const statuses = {
    not_found: 404,
    bad_range: 416,
    busy: 503,
    offline: 503,
    unreachable: 503,
    not_sharing: 503,
    read_timeout: 504,
    slow_read: 504,
  };
  const statusForFail = (code) => (Object.hasOwn(statuses, code) ? statuses[code] : 502);

  const failResponse = (status, message) =>
    new Response(message ?? '', {
      status,
      headers: { 'Content-Type': 'text/plain; charset=utf-8', 'Cache-Control': 'no-store' },
    });

  const isWhole = (value) => Number.isSafeInteger(value) && value >= 0;

  const isHead = ({ total, start, end }) =>
    isWhole(total) &&
    isWhole(start) &&
    Number.isSafeInteger(end) &&
    end >= start - 1 &&
    end < total;

  function toBytes(chunk) {
    if (chunk instanceof Uint8Array) return chunk;
    if (ArrayBuffer.isView(chunk)) {
      return new Uint8Array(chunk.buffer, chunk.byteOffset, chunk.byteLength);
    }
    return Object.prototype.toString.call(chunk) === '[object ArrayBuffer]'
      ? new Uint8Array(chunk)
      : null;
  }

  let asked = 0;
  const newRequestId = () =>
    self.crypto?.randomUUID?.() ?? `r${Date.now().toString(36)}-${++asked}`;

  /** The answer to one request of the player; `onSettled` tells that nothing more comes of it. */
  function respond(request, client, { headTimeoutMs = HEAD_TIMEOUT_MS, onSettled } = {}) {
    const at = parseRemotePath(new URL(request.url).pathname);
    const range = parseRange(request.headers.get('range'));
    if (!at || request.signal?.aborted) {
      onSettled?.();
      const answer = at ? Response.error() : failResponse(404, 'Not a song on your devices');
      return Promise.resolve(answer);
    }
    return new Promise((resolve) => {
      const { port1: port, port2 } = new MessageChannel();
      let chunks = [];
      let announced = 0;
      let received = 0;
      let answered = false;
      let closed = false;
      let ended = false;
      let failure;
      let wake = () => {};

      const post = (message) => {
        if (!closed) port.postMessage(message);
      };
      const close = () => {
        if (closed) return;
        closed = true;
        clearTimeout(timer);
        request.signal?.removeEventListener('abort', abort);
        port.onmessage = null;
        port.close();
        onSettled?.();
      };
      /** Tells the page to stop reading. */
      const cancel = () => {
        post({ cancel: true });
        close();
      };
      const give = (response) => {
        if (answered) return;
        answered = true;
        clearTimeout(timer);
        resolve(response);
      };
      /** Before the head it is the answer that fails, after it the song breaks off. */
      const fail = (status, message) => {
        failure = new Error(message);
        wake();
        give(failResponse(status, message));
      };
      const refuse = (status, message) => {
        cancel();
        fail(status, message);
      };
      const abort = () => {
        cancel();
        give(Response.error());
        fail(502, 'Aborted');
      };

      async function pull(controller) {
        while (!chunks.length && !failure && !ended) {
          await new Promise((go) => {
            wake = go;
          });
        }
        const chunk = chunks.shift();
        if (chunk) {
          controller.enqueue(chunk);
          post({ consumed: chunk.length });
        } else if (failure) {
          controller.error(failure);
          close();
        } else if (received < announced) {
          controller.error(new Error('The song ended early'));
          cancel();
        } else {
          controller.close();
          close();
        }
      }

      function begin(head) {
        if (!isHead(head)) return refuse(502, 'The device sent a bad answer');
        if (range && head.end < head.start) return refuse(416, 'Range not satisfiable');
        announced = head.end - head.start + 1;
        const stop = () => {
          chunks = [];
          cancel();
        };
        // Nothing is taken before the player reads, so that it sets the pace.
        const body = new ReadableStream({ pull, cancel: stop }, { highWaterMark: 0 });
        give(new Response(body, { status: range ? 206 : 200, headers: headers(head, !!range) }));
      }

      function take(chunk) {
        const bytes = toBytes(chunk);
        if (!bytes) return refuse(502, 'The device sent a bad chunk');
        received += bytes.length;
        if (received > announced) return refuse(502, 'The device sent more than it announced');
        if (bytes.length) chunks.push(bytes);
        wake();
      }

      function receive(message) {
        if (isWhole(message.ping)) post({ pong: message.ping });
        else if (message.fail) {
          const { code, message: reason } = message.fail;
          close();
          fail(statusForFail(code), answered ? reason || code || 'The song stopped' : reason);
        } else if (message.head) {
          if (!answered) begin(message.head);
        } else if (!answered) refuse(502, 'The device answered out of order');
        else if (message.end) {
          ended = true;
          wake();
        } else if (message.chunk) take(message.chunk);
      }

      const timer = setTimeout(
        () => refuse(504, 'The device did not answer in time'),
        headTimeoutMs,
      );
      request.signal?.addEventListener('abort', abort);
      port.onmessage = ({ data }) => {
        try {
          receive(data);
        } catch {
          refuse(502, 'The device sent a bad answer');
        }
      };
      const song = `${at.device}/${at.song}`;
      const ask = { type: 'tb-remote', req: newRequestId(), song, start: 0, ...range };
      try {
        client.postMessage(ask, [port2]);
      } catch {
        close();
        give(failResponse(503, 'The page that plays the song is gone'));
      }
    });
  }

  /** The page that asked, or else one that the listener looks at. */
  async function findClient(clients, id) {
    const own = id ? await clients.get(id).catch(() => null) : null;
    if (own) return own;
    const windows = await clients.matchAll({ type: 'window' });
    return windows.find(({ focused }) => focused) ?? windows[0] ?? null;
  }

  /** Tells a page that this worker can stream songs. */
  function answerPing({ data, ports }) {
    if (data?.type !== 'tb-remote-ping' || !ports?.[0]) return false;
    ports[0].postMessage({ type: 'tb-remote-pong', v: VERSION });
    return true;
  }

  return {
    PREFIX,
    VERSION,
    parseRemotePath,
    parseRange,
    headers,
    statusForFail,
    failResponse,
    respond,
    findClient,
    answerPing,
  };
})();
