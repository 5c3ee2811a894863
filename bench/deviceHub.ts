/*
 * Keeps the open sockets of all devices in one list and passes messages between those of the same
 * account. A device gets a ticket, trades it for a connection in the upgrade, and is then greeted
 * with who is online. From there its text messages and its binary frames take separate paths, each
 * of which looks up the receiver in that list and answers the sender when nothing can be passed
 * on. Whoever comes or goes changes the list first, so that the presence told afterwards is right.
 */
import { randomBytes } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import type { AccountDevices, BenchDevice } from './accountDevices';

/** One message that the hub was given, as it came. */
export interface HubFrame {
  from: string;
  /**
   * Set for a text message, which is kept whole. A binary frame sets `bytes` instead, without the
   * receiver's id that came before them.
   */
  text?: string;
  bytes?: Buffer;
}

interface Connection {
  account: AccountDevices;
  device: BenchDevice;
  socket: WebSocket;
}

const idBytes = (id: string) => Buffer.from(id.replaceAll('-', ''), 'hex');
/**
 * The first 16 bytes become 32 hex digits, split 8-4-4-4-12. Hex is written in lower case, so only
 * ids in lower case are found again.
 */
const idOf = (bytes: Buffer) =>
  bytes.toString('hex', 0, 16).replace(/^(.{8})(.{4})(.{4})(.{4})(.{12})$/, '$1-$2-$3-$4-$5');

/** Passes on what devices of one account tell each other. What it does wrong is for tests to set. */
export class DeviceHub {
  /** Everything it was given to pass on, oldest first. */
  readonly received: HubFrame[] = [];
  /**
   * Any value but 'on' refuses every binary frame and is itself the reason the sender gets. Text
   * messages still pass.
   */
  relay: 'on' | 'off' | 'limit' = 'on';
  /** Makes of a relayed message what arrives; `at` counts them from 0. */
  passOn = (data: Buffer, _at: number): Buffer[] => [data];
  /** Devices that hear nothing any more. */
  readonly deaf = new Set<string>();
  readonly #server = new WebSocketServer({ noServer: true, maxPayload: 300_000 });
  readonly #tickets = new Map<string, Omit<Connection, 'socket'>>();
  #connections: Connection[] = [];
  /**
   * Counts the frames given to `passOn`, over all accounts; refused ones and those for deaf
   * devices are left out.
   */
  #relayed = 0;

  ticket(account: AccountDevices, device: BenchDevice): string {
    const ticket = randomBytes(12).toString('hex');
    this.#tickets.set(ticket, { account, device });
    return ticket;
  }

  /** A ticket works once. */
  upgrade = (request: IncomingMessage, stream: Duplex, head: Buffer): void => {
    const ticket = new URL(request.url ?? '/', 'http://localhost').searchParams.get('ticket') ?? '';
    const who = this.#tickets.get(ticket);
    // Taken away before the check, so a refused attempt uses the ticket up too.
    this.#tickets.delete(ticket);
    // The device may have left the account since it got the ticket. An unknown ticket ends here as
    // well.
    if (!who?.account.devices.includes(who.device)) {
      stream.end('HTTP/1.1 403 Forbidden\r\nConnection: close\r\n\r\n');
      return;
    }
    this.#server.handleUpgrade(request, stream, head, (socket) => this.#greet({ ...who, socket }));
  };

  #greet(connection: Connection): void {
    const { account, device, socket } = connection;
    const older = this.#find(account, device.id);
    // The older connection leaves the list before it is closed: its close handler then finds
    // itself missing and doesn't report the device as gone while the new socket is open.
    this.#connections = this.#connections.filter((other) => other !== older);
    older?.socket.close(4000, 'replaced');
    this.#connections.push(connection);
    device.lastSeenAt = Date.now();
    const online = this.onlineIds(account);
    this.#send(connection, { t: 'hello', me: device.id, now: Date.now(), online });
    this.#tellPresence(account);
    socket.on('message', (data: Buffer, isBinary) => {
      if (isBinary) this.#relay(connection, data);
      else this.#take(connection, data.toString());
    });
    // An error event without a listener would be thrown and end the process. The close event that
    // follows does the tidying.
    socket.on('error', () => {});
    socket.on('close', () => {
      if (!this.#connections.includes(connection)) return;
      this.#connections = this.#connections.filter((other) => other !== connection);
      device.lastSeenAt = Date.now();
      this.#tellPresence(account);
    });
  }

  #take(connection: Connection, text: string): void {
    const { account, device } = connection;
    const message = JSON.parse(text) as { t: string; to?: string; data?: string };
    if (message.t === 'ping') {
      this.#send(connection, { t: 'pong', now: Date.now() });
      return;
    }
    this.received.push({ from: device.id, text });
    const { t, to = '', data } = message;
    const target = this.#find(account, to);
    // Pairing needs two devices of different status, anything else two approved ones.
    const allowed =
      t === 'pair'
        ? target && target.device.status !== device.status
        : target?.device.status === 'approved' && device.status === 'approved';
    if (target && allowed) this.#send(target, { t, from: device.id, data });
    else
      this.#send(connection, { t: `${t}-failed`, to, reason: target ? 'not_allowed' : 'offline' });
  }

  #relay(connection: Connection, frame: Buffer): void {
    const { account, device } = connection;
    const [to, data] = [idOf(frame), frame.subarray(16)];
    this.received.push({ from: device.id, bytes: data });
    const target = this.#find(account, to);
    const isAllowed = device.status === 'approved' && target?.device.status === 'approved';
    if (this.relay !== 'on' || !target || !isAllowed) {
      const reason = this.relay === 'on' ? 'offline' : this.relay;
      this.#send(connection, { t: 'relay-failed', to, reason });
      return;
    }
    // The sender hears of no failure, as if the frame were lost on its way.
    if (this.deaf.has(to)) return;
    // `passOn` may return no message, one or several. Each gets the sender's id in front, where
    // the receiver's id was on the way in.
    for (const passed of this.passOn(data, this.#relayed++))
      target.socket.send(Buffer.concat([idBytes(device.id), passed]));
  }

  #find = (account: AccountDevices, id: string): Connection | undefined =>
    this.#connections.find((other) => other.account === account && other.device.id === id);

  #send({ device, socket }: Connection, message: object): void {
    if (!this.deaf.has(device.id)) socket.send(JSON.stringify(message));
  }

  #tellPresence(account: AccountDevices): void {
    this.tell(account, { t: 'presence', online: this.onlineIds(account) });
  }

  onlineIds = (account: AccountDevices): string[] =>
    this.#connections.filter((other) => other.account === account).map(({ device }) => device.id);

  tell(account: AccountDevices, message: object, except?: string): void {
    for (const connection of this.#connections)
      if (connection.account === account && connection.device.id !== except)
        this.#send(connection, message);
  }

  /**
   * Only says goodbye and closes: the close handler takes the connection off the list and tells
   * the others.
   */
  remove(account: AccountDevices, id: string): void {
    const connection = this.#find(account, id);
    if (!connection) return;
    this.#send(connection, { t: 'removed' });
    connection.socket.close(1000, 'removed');
  }

  /** As when the server's machine goes away. */
  hangUp = (): void => {
    // Ends the sockets without a closing handshake. The close handlers put a new array in place of
    // the list, so this loop's own stays whole.
    for (const { socket } of this.#connections) socket.terminate();
  };
}
