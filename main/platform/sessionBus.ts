import { createRequire } from 'node:module';

// Not `import()`: while the client starts, Node now and then gives that an empty module.
const require = createRequire(import.meta.url);

/** The parts of the message bus package that the client uses; its own types leave them out. */
export interface SessionBus {
  /** This connection's own name, such as ":1.42". */
  name: string | undefined;
  connection: {
    on(name: 'error' | 'end', listener: (error?: Error) => void): void;
    end(): void;
  };
  signals: { on(name: string, listener: (body: unknown[]) => void): void };
  mangle(path: string, interfaceName: string, member: string): string;
  requestName(name: string, flags: number, done: (error?: Error | null) => void): void;
  exportInterface(object: object, path: string, description: object): void;
  invoke(call: BusCall, done: (error: unknown, ...answer: unknown[]) => void): void;
}

export interface BusCall {
  destination: string;
  path: string;
  interface: string;
  member: string;
  signature?: string;
  body?: unknown[];
}

const MESSAGE_BUS = {
  destination: 'org.freedesktop.DBus',
  path: '/org/freedesktop/DBus',
  interface: 'org.freedesktop.DBus',
};

/** Connects with the desktop's message bus; fails where there is none. */
export async function connectSessionBus(): Promise<SessionBus> {
  const { sessionBus } = require('@homebridge/dbus-native') as { sessionBus(): SessionBus };
  const bus = sessionBus();
  await new Promise<void>((resolve, reject) => {
    bus.connection.on('error', (error) => reject(error));
    callBus(bus, { ...MESSAGE_BUS, interface: 'org.freedesktop.DBus.Peer', member: 'Ping' }).then(
      () => resolve(),
      reject,
    );
  });
  return bus;
}

/** Calls the listener at each such signal; returns once it can't miss one. */
export async function listenOnBus(
  bus: SessionBus,
  [path, interfaceName, member]: [path: string, interfaceName: string, member: string],
  listener: (body: unknown[]) => void,
): Promise<void> {
  bus.signals.on(bus.mangle(path, interfaceName, member), listener);
  await callBus(bus, {
    ...MESSAGE_BUS,
    member: 'AddMatch',
    signature: 's',
    body: [`type='signal',path='${path}',interface='${interfaceName}',member='${member}'`],
  });
}

export function callBus(bus: SessionBus, call: BusCall): Promise<unknown[]> {
  return new Promise((resolve, reject) => {
    bus.invoke(call, (error, ...answer) => (error ? reject(new Error(describe(error))) : resolve(answer)));
  });
}

function describe(error: unknown): string {
  if (error instanceof Error) return error.message;
  const { name, message } = error as { name?: string; message?: unknown };
  return [name, message].flat().filter(Boolean).join(': ') || String(error);
}
