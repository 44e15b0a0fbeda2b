import { callBus, connectSessionBus, listenOnBus, type SessionBus } from './sessionBus';
import type { Pixels } from './trayIcon';
import type { TrayItem, TrayOptions } from './types';

const ITEM = 'org.kde.StatusNotifierItem';
const ITEM_PATH = '/StatusNotifierItem';
const MENU = 'com.canonical.dbusmenu';
const MENU_PATH = '/Menu';
const WATCHER = 'org.kde.StatusNotifierWatcher';
const NAME_OWNER_CHANGED: [string, string, string] = [
  '/org/freedesktop/DBus',
  'org.freedesktop.DBus',
  'NameOwnerChanged',
];
/** The menu stays as it is. */
const REVISION = 1;

/**
 * Puts an icon with a menu into the panel of a Linux desktop, and tells whether it is there, also when that changes. Fails
 * where there is no message bus, as on other systems.
 */
export async function createTray(
  options: TrayOptions,
  drawIcon: () => Promise<Pixels | undefined>,
  onShown: (isShown: boolean) => void,
): Promise<void> {
  const bus = await connectSessionBus();
  const icon = await drawIcon();
  const item = {
    Category: 'ApplicationStatus',
    Id: 'movara',
    Title: options.tooltip,
    Status: 'Active',
    IconPixmap: icon ? [[icon.size, icon.size, icon.data]] : [],
    ToolTip: ['', [], options.tooltip, ''],
    ItemIsMenu: false,
    Menu: MENU_PATH,
    Activate: () => options.onClick(),
    SecondaryActivate: () => options.onClick(),
  };
  bus.exportInterface(item, ITEM_PATH, {
    name: ITEM,
    properties: {
      Category: 's',
      Id: 's',
      Title: 's',
      Status: 's',
      IconPixmap: 'a(iiay)',
      ToolTip: '(sa(iiay)ss)',
      ItemIsMenu: 'b',
      Menu: 'o',
    },
    methods: { Activate: ['ii', ''], SecondaryActivate: ['ii', ''] },
  });
  new TrayMenu(options.menu).export(bus);
  const name = `${ITEM}-${process.pid}-1`;
  await new Promise<void>((resolve, reject) => {
    bus.requestName(name, 0, (error) => (error ? reject(error) : resolve()));
  });
  const register = () => {
    const call = callBus(bus, {
      destination: WATCHER,
      path: '/StatusNotifierWatcher',
      interface: WATCHER,
      member: 'RegisterStatusNotifierItem',
      signature: 's',
      body: [name],
    });
    return call.then(
      () => onShown(true),
      () => onShown(false),
    );
  };
  // The panel may start after the client, or start again.
  await listenOnBus(bus, NAME_OWNER_CHANGED, ([changed, _before, owner]) => {
    if (changed === WATCHER && owner) void register();
    else if (changed === WATCHER) onShown(false);
  });
  await register();
}

/** The menu as the panel reads it: entry 0 is the menu itself, the others follow in their order. */
class TrayMenu {
  readonly Version = 3;
  readonly Status = 'normal';
  readonly TextDirection = 'ltr';
  readonly IconThemePath = [];

  constructor(private readonly items: TrayItem[]) {}

  export(bus: SessionBus): void {
    bus.exportInterface(this, MENU_PATH, {
      name: MENU,
      properties: { Version: 'u', Status: 's', TextDirection: 's', IconThemePath: 'as' },
      methods: {
        GetLayout: ['iias', 'u(ia{sv}av)'],
        GetGroupProperties: ['aias', 'a(ia{sv})'],
        AboutToShow: ['i', 'b'],
        AboutToShowGroup: ['ai', 'aiai'],
        Event: ['isvu', ''],
        EventGroup: ['a(isvu)', 'ai'],
      },
    });
  }

  GetLayout(id: number): unknown[] {
    const children = this.items.map((_item, index) => ['(ia{sv}av)', [index + 1, this.describe(index + 1), []]]);
    return [REVISION, [id, this.describe(id), id === 0 ? children : []]];
  }

  GetGroupProperties(ids: number[]): unknown[] {
    return ids.map((id) => [id, this.describe(id)]);
  }

  /** True: the panel reads the labels again, as the user may have chosen another language. */
  AboutToShow(): boolean {
    return true;
  }

  AboutToShowGroup(ids: number[]): unknown[] {
    return [ids, []];
  }

  Event(id: number, type: string): void {
    const item = this.items[id - 1];
    if (type === 'clicked' && item && item !== 'separator') item.onClick();
  }

  EventGroup(events: [number, string][]): unknown[] {
    for (const [id, type] of events) this.Event(id, type);
    return [];
  }

  private describe(id: number): unknown[] {
    if (id === 0) return [['children-display', ['s', 'submenu']]];
    const item = this.items[id - 1];
    if (!item || item === 'separator') return [['type', ['s', 'separator']]];
    return [['label', ['s', item.label()]]];
  }
}
