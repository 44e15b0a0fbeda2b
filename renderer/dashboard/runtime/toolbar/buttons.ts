import type { PenetrationConfig, ToolbarShort } from '../../../contracts/dashboard';
import type { Json } from '../../../contracts/widget';
import { isRecord, recordOf } from '../../../kernel/records';
import { expandFlatKeys } from './flatKeys';

/** A button as its author left it. Without `name` and `icon` it looks as usual. */
export interface ToolbarEntry {
  /** Which standard button it is. */
  _key: string;
  open: true;
  name?: string;
  icon?: { open?: boolean; type?: unknown; color?: unknown; icon?: unknown };
}

/** A button of the author's own: it leads somewhere. */
export interface CustomButton extends Json {
  name?: string;
  content?: PenetrationConfig;
}

const NO_BUTTONS = { color: '#f2f4f7' };

/** The toolbar's settings, nested, from either form in which they are saved. */
export function getToolbarConfig(toolbarConfig: unknown): Json {
  const saved = recordOf(toolbarConfig);
  if (!isRecord(saved.toolbar)) return 'items' in saved || 'show' in saved ? readShort(saved) : { ...NO_BUTTONS };
  const { toolbar } = saved;
  if ('refresh_icon' in toolbar) {
    toolbar.refresh__icon ??= toolbar.refresh_icon;
    delete toolbar.refresh_icon; // its older name
  }
  return expandFlatKeys(toolbar);
}

function readShort({ show, items, color }: ToolbarShort): Json {
  const has = (item: NonNullable<ToolbarShort['items']>[number]) => show !== false && items?.includes(item) === true;
  return {
    color: color ?? { mode: 'auto' },
    full: { open: has('fullscreen') },
    download: { open: has('export') },
    refresh: { open: has('refresh') },
    print: { open: has('print') },
  };
}

/** The buttons that show, in their saved order. */
export function toolbarButtonList(toolbar: Json) {
  const initButtonList: ToolbarEntry[] = [];
  let customButtonList: CustomButton[] = [];
  for (const [key, value] of Object.entries(toolbar)) {
    if (key === 'customButton') customButtonList = Array.isArray(value) ? value : [];
    else if (isRecord(value) && value.open === true && isVisible(value)) {
      initButtonList.push({ ...value, _key: key } as unknown as ToolbarEntry);
    }
  }
  return { initButtonList, customButtonList };
}

/** An author who took away both name and icon wants no button. */
function isVisible({ name, icon }: Json): boolean {
  return (name === undefined && icon === undefined) || Boolean(name) || (isRecord(icon) && icon.open === true);
}

export function isShowButtonList(toolbar: Json): boolean {
  const { initButtonList, customButtonList } = toolbarButtonList(toolbar);
  return initButtonList.length + customButtonList.length > 0;
}
