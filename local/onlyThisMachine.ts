// Development and tests never reach an address outside this machine, whatever they are told to open.
// Importing this file shuts the way of Node.js; a Chromium has to be started with the switches.
import { Socket } from 'node:net';

const CHROMIUM_RULES: readonly string[] = [
  'MAP *.localhost 127.0.0.1',
  'MAP * ~NOTFOUND',
  'EXCLUDE localhost',
  'EXCLUDE 127.0.0.*',
];

/** Chromium takes the first rule that fits, and only the last switch of a name. */
export function chromiumSwitchesOfThisMachine(
  rulesBefore: readonly string[] = [],
): readonly string[] {
  return [
    // A proxy that the environment names would be asked for everything.
    '--no-proxy-server',
    `--host-resolver-rules=${[...rulesBefore, ...CHROMIUM_RULES].join(', ')}`,
  ];
}

// For the Chrome that Selvio itself starts. Programs started from here have it too.
process.env.SELVIO_CHROME_SWITCHES ??= JSON.stringify(chromiumSwitchesOfThisMachine());

const HOST_OF_THIS_MACHINE = /^(localhost|.+\.localhost|127(\.\d+){3}|::1)$/i;

type Connect = (this: Socket, ...values: unknown[]) => Socket;
const connect = Socket.prototype.connect as Connect; // one form in place of its many
const connectOnThisMachine: Connect = function (...values) {
  const host = hostOf(values);
  if (host === null || HOST_OF_THIS_MACHINE.test(host)) return connect.apply(this, values);
  const refusal = Object.assign(new Error(`${host} is not on this machine`), {
    code: 'ENETUNREACH',
  });
  // TLS is not ready to hear of it at once.
  process.nextTick(() => this.destroy(refusal));
  return this;
};
Socket.prototype.connect = connectOnThisMachine as typeof Socket.prototype.connect;

/** Null for a pipe, and where the host is left out, which means this machine. */
function hostOf(values: readonly unknown[]): string | null {
  // Node.js itself passes all values as one list.
  const [target, hostAfterPort] = Array.isArray(values[0]) ? values[0] : values;
  const { host = hostAfterPort, path }: Readonly<Record<string, unknown>> = Object(target);
  return typeof host === 'string' && host !== '' && !path ? host : null;
}
