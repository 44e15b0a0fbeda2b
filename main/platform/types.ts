import type { Bounds, OpenDialogOptions, SaveDialogOptions, UploadProgress } from '../../bridge/records';

export interface PlatformOptions {
  /** One client runs per folder. The browser's own profile and the stores live in it too. */
  userDataDir: string;
  /** The Chromium, Chrome or Edge that shows the windows. */
  browserPath: string;
  /** The built pages, or the address of the development server. Either way they run at `PAGE_ORIGIN`. */
  pages: { directory: string } | { address: string };
  /** Image file of the window icon. */
  icon?: string;
  /** No display is needed; dialogs, tray and default programs answer from stand-ins. */
  headless?: boolean;
  /** Lets a test tool attach to the browser. 0 takes any free port. */
  remoteDebuggingPort?: number;
  log(line: string): void;
}

/** What the platform asks of the host. To be set before the first window is created. */
export interface PlatformHandlers {
  /** The address of one server of the list, or of the active server when no id is given. */
  getServerAddress(serverId?: string): string | undefined;
  /** A request of a page on the bridge. A failure reaches the page with its message. */
  onRequest(sender: ClientWindow, channel: string, args: unknown[]): unknown;
  /**
   * The browser is about to open a page that the host did not create: a popup, or a link opened with the middle button.
   * "popup" lets it open, without the bridge; "deny" closes it before it loads. To show the address in another way, do so
   * and answer "deny". (`window.open` and links of the client's own pages come as requests on "window:open" instead.)
   */
  onOpen(request: OpenRequest): 'popup' | 'deny';
  /** A page that was let through has its window now. It shows by itself. */
  onPopup(popup: ClientWindow): void;
}

export interface OpenRequest {
  opener?: ClientWindow;
  address: string;
  /** As the page gave them to `window.open`; empty for a link. */
  features: string;
}

export interface PlatformEvents {
  /** The client was started a second time for this folder: bring a window forward. */
  activate: [];
  /** The browser ended by itself and all windows are closed. Call `restartBrowser`, or end the host. */
  browserGone: [];
  /** Some of what a page sends has gone to the server. */
  upload: [UploadProgress];
}

/**
 * Starts the browser. Call it before any store of the user-data folder is opened: it gives undefined when a client already
 * runs there. That one has come forward then, and this process has nothing left to do.
 */
export type StartPlatform = (options: PlatformOptions) => Promise<Platform | undefined>;

export interface Platform {
  readonly userDataDir: string;
  setHandlers(handlers: PlatformHandlers): void;
  on<Name extends keyof PlatformEvents>(name: Name, listener: (...values: PlatformEvents[Name]) => void): () => void;
  /** Fails when the browser can't be started, or has ended three times within a minute. */
  restartBrowser(): Promise<void>;
  /** Says that this client is about to end: a second start waits for that and takes its place. */
  leave(): void;
  /** Destroys all windows without asking them, and ends the browser. */
  stop(): Promise<void>;

  /** Returns at once. What is asked of the window before the browser has opened it happens then, in order. */
  createWindow(options: WindowOptions): ClientWindow;
  /** All open windows, popups included. */
  getWindows(): ClientWindow[];
  getDisplays(): Promise<Display[]>;

  /** Opens a web or mail address with the system's default program. The caller decides which addresses may be opened. */
  openExternal(address: string): Promise<void>;
  /** Opens a file with the system's default program for it. */
  openPath(path: string): Promise<void>;
  /** Opens the folder of a file, with the file marked where the system can do that. */
  showInFolder(path: string): Promise<void>;

  /** The chosen path; undefined when cancelled. Modal to the parent where the system can do that. */
  showSaveDialog(parent: ClientWindow | undefined, options: SaveDialogOptions): Promise<string | undefined>;
  showOpenDialog(parent: ClientWindow | undefined, options: OpenDialogOptions): Promise<string[] | undefined>;
  notify(notice: Notice): void;
  /** Puts an icon into the system's panel, where there is one. */
  createTray(options: TrayOptions): void;
  /** Whether the user has the tray icon, by which hidden windows come back. Waits until that is known. */
  hasTray(): Promise<boolean>;

  /** Shows an HTML document in a page that nobody sees, apart from the client's pages, storage and files. */
  openHiddenPage(html: string, size: { width: number; height: number }): Promise<HiddenPage>;

  /** Encrypts with the key of this user-data folder. */
  encrypt(text: string): string;
  /** Fails when the text was changed, or encrypted with a key that is gone. */
  decrypt(text: string): string;
}

export interface WindowOptions {
  width: number;
  height: number;
  /** Without a position the window is centred. */
  x?: number;
  y?: number;
  minWidth?: number;
  minHeight?: number;
  /** False: no title bar and border of the system, where it can do without. The page learns it as `window.frameless`. */
  frame?: boolean;
  /** False: created hidden. */
  show?: boolean;
  /** False: the user can neither size nor maximise it. */
  resizable?: boolean;
  alwaysOnTop?: boolean;
  /** Seen until the page has drawn its own. */
  backgroundColor?: string;
  /** Such as "--yqt-window=login": tells the page which kind of window it is in. */
  argument?: '--yqt-window=login' | '--yqt-window=child';
  /** Asked at each close request of the user; without it the window closes. */
  onCloseRequest?(): 'close' | 'hide';
}

export interface WindowEvents {
  /** The window is gone for good. */
  closed: [];
  boundsChanged: [Bounds];
  maximizedChanged: [boolean];
  /** A page has loaded and drawn its first frame; again after each reload. */
  loaded: [address: string];
  loadFailed: [failure: LoadFailure];
  console: [message: ConsoleMessage];
}

export interface LoadFailure {
  /** The browser's number of the error, such as -102. */
  code: number;
  /** Its name, such as "ERR_CONNECTION_REFUSED". */
  description: string;
  address: string;
}

export interface ConsoleMessage {
  level: 'log' | 'warn' | 'error' | 'info';
  text: string;
  source: string;
  line: number;
}

export interface ClientWindow {
  readonly id: string;
  on<Name extends keyof WindowEvents>(name: Name, listener: (...values: WindowEvents[Name]) => void): () => void;

  /**
   * Loads a page and resolves when it has loaded; rejects when it can't be. Takes a path of the client's pages
   * ("/index.html#/login"), a "blob:" address that one of them gave to `window.open`, or a whole web address. Only the
   * client's own pages get the bridge.
   */
  load(address: string): Promise<void>;
  getAddress(): string;
  goBack(): Promise<void>;
  goForward(): Promise<void>;
  reload(options?: { ignoreCache?: boolean }): Promise<void>;
  clearCache(): Promise<void>;
  openDevTools(): Promise<void>;

  /** Shows the window on top of the others, ready to be typed in. */
  show(): Promise<void>;
  hide(): Promise<void>;
  minimize(): Promise<void>;
  maximize(): Promise<void>;
  /** Back to normal from minimised or maximised. */
  restore(): Promise<void>;
  setBounds(bounds: Partial<Bounds>): Promise<void>;
  setBackgroundColor(color: string): Promise<void>;
  /** Closes the window for good, without a close request. */
  destroy(): Promise<void>;

  isDestroyed(): boolean;
  isVisible(): boolean;
  isMinimized(): boolean;
  isMaximized(): boolean;
  getBounds(): Bounds;
  /** Whether the user works in this window now. */
  isFocused(): Promise<boolean>;

  /** Runs a script in the page and gives its value, or that of the promise it ends with. */
  run(script: string): Promise<unknown>;
  /** Sends a message to the page's subscriptions. A page that is not loaded misses it. */
  send(channel: string, payload?: unknown): void;
}

export interface Display {
  bounds: Bounds;
  /** The part that no panel or task bar covers. */
  workArea: Bounds;
}

export interface Notice {
  title: string;
  body: string;
  onClick?(): void;
}

export interface TrayOptions {
  /** Image files; the first that can be read is shown at 16 x 16, none gives an empty image. */
  icons: string[];
  tooltip: string;
  menu: TrayItem[];
  onClick(): void;
}

/** The label is asked for again each time the menu opens. */
export type TrayItem = 'separator' | { label(): string; onClick(): void };

export interface HiddenPage {
  /** Settles when the document and all it names have loaded; a picture that never comes holds it up for ever. */
  readonly loaded: Promise<void>;
  run(script: string): Promise<unknown>;
  printToPdf(options: PdfOptions): Promise<Buffer>;
  close(): Promise<void>;
}

/** Lengths in inches. A page size in the document's own style sheet wins over the paper given here. */
export interface PdfOptions {
  paperWidth: number;
  paperHeight: number;
  landscape: boolean;
  margin: number;
  scale: number;
}
