/** The part of the package that the client uses; it has no types of its own. */
declare module 'x11' {
  export interface X11Event {
    name: string;
    wid: number;
    atom: number;
  }

  export interface X11Client {
    on(name: 'event', listener: (event: X11Event) => void): void;
    on(name: 'error', listener: (error: Error) => void): void;
    on(name: 'end', listener: () => void): void;
    InternAtom(onlyIfExists: boolean, name: string, done: (error: Error | null, atom: number) => void): void;
    /**
     * Offset and length count 32-bit units, not bytes: a length of 4096 reads up to 16,384 bytes.
     * On an error there may be no property to read, so look at the error first.
     */
    GetProperty(
      remove: 0 | 1,
      window: number,
      property: number,
      type: number,
      offset: number,
      length: number,
      done: (error: Error | null, property: { data: Buffer }) => void,
    ): void;
    GetWindowAttributes(window: number, done: (error: Error | null, attributes: { mapState: number }) => void): void;
    ChangeProperty(mode: 0, window: number, property: number, type: number, unit: 8 | 32, data: Buffer): void;
    /**
     * A new event mask replaces the one this client had on the window and does not add to it; 0
     * ends the events. Fields left out stay as they are.
     */
    ChangeWindowAttributes(window: number, values: { eventMask?: number; overrideRedirect?: 0 | 1 }): void;
    MoveWindow(window: number, x: number, y: number): void;
    MapWindow(window: number): void;
    UnmapWindow(window: number): void;
    /**
     * The event is the whole 32-byte message, with its code in the first byte.
     */
    SendEvent(target: number, propagate: 0 | 1, eventMask: number, event: Buffer): void;
    terminate(): void;
  }

  const x11: {
    createClient(done: (error: Error | null, display: { client: X11Client; screen: { root: number }[] }) => void): void;
    eventMask: Record<'PropertyChange' | 'StructureNotify' | 'SubstructureNotify', number>;
  };
  export default x11;
}
