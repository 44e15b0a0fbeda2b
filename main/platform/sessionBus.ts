/** The parts of the message bus package that the client uses; its own types leave them out. */
export interface SessionBus {
  /** This connection's own name, such as ":1.42". */
  name: string | undefined;
  connection: {
    on(name: 'error' | 'end', listener: (error?: Error) => void): void;
    end(): void;
  };
  signals: { once(name: string, listener: (body: unknown[]) => void): void };
  mangle(path: string, interfaceName: string, member: string): string;
  requestName(name: string, flags: number, done: (error?: Error | null) => void): void;
  exportInterface(object: object, path: string, description: object): void;
  sendSignal(path: string, interfaceName: string, name: string, signature: string, body: unknown[]): void;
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

/** Connects with the desktop's message bus; fails where there is none. */
export async function connectSessionBus(): Promise<SessionBus> {
  const { sessionBus } = (await import('@homebridge/dbus-native')) as unknown as { sessionBus(): SessionBus };
  const bus = sessionBus();
  await new Promise<void>((resolve, reject) => {
    bus.connection.on('error', (error) => reject(error));
    const ready = {
      destination: 'org.freedesktop.DBus',
      path: '/',
      interface: 'org.freedesktop.DBus.Peer',
      member: 'Ping',
    };
    callBus(bus, ready).then(() => resolve(), reject);
  });
  return bus;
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
