/*
 * Lets an author choose, name and set up the buttons of a widget's toolbar. A button is told by
 * its numeric type, which decides its default name and, through a table of builders, the extra
 * rows of its dialog. The builders also complete the settings of the button they are given, so
 * edit hands them a copy and merges the answers into it. ListControl keeps the buttons and reports
 * them.
 */
import { chartshow } from '../../../charts/core/base/chartshow';
import { TOOLBAR_ACTIONS, type ToolbarButton } from '../../../charts/core/frame/toolbarActions';
import { mergeRecords, type PlainRecord, recordOf } from '../../../kernel/records';
import type { PanelContext, SchemaItem } from '../contracts';
import { editItems } from '../editItems';
import { messageDox, t } from '../toolkit';
import { ListControl } from './ListControl';

/**
 * Types of the buttons that have settings beside their name; they have to match the keys of
 * TOOLBAR_ACTIONS.
 */
const TRUNCATION = 4;
const ZOOM = 5;

/** A number of points to begin with, which is at least one. */
const countOf = (value: unknown) => Math.max(1, Number(value) || 1);

/** The rows of a button that shows fewer points. What its record lacks is filled in. */
export function buildTruncationCTL(button: ToolbarButton): SchemaItem[] {
  const { init = false, initNum } = recordOf(button.CTL);
  // Gives the button a new CTL instead of altering the old one, which a shallow copy of the button
  // still shares. An initNum of '-3', 0 or 'abc' becomes 1, and '6' becomes 6.
  button.CTL = { ...button.CTL, init: Boolean(init), initNum: countOf(initNum) };
  return [
    { title: t('jieduanchushihua'), key: 'init', widget: 'switch', default: button.CTL.init },
    {
      title: t('jieduanxingshu'),
      key: 'initNum',
      widget: 'input',
      type: 'number',
      min: 1,
      default: button.CTL.initNum,
    },
  ];
}

/**
 * A function, so that each button starts from a record of its own.
 */
export const buildDataZoomObj = (): PlainRecord => ({
  lock: false,
  fixed: false,
  orient: {
    value: 'horizontal',
    horizontal: { width: 90, height: 10, start: 0, end: 50 },
    vertical: { width: 5, height: 70, start: 0, end: 50 },
  },
  defaultEnabled: true,
});

/** The rows of a button for zoom sliders. Charts show both of them: the direction says whose sizes are edited. */
export function buildDataZoomCTL(button: ToolbarButton): SchemaItem[] {
  // The defaults come first and the button's settings go over them.
  const settings = mergeRecords(buildDataZoomObj(), button.CTL);
  button.CTL = settings;
  const orient = recordOf(settings.orient);
  const number = (title: string, key: string, own: unknown, more: Partial<SchemaItem>): SchemaItem => ({
    title,
    key,
    widget: 'input',
    type: 'number',
    min: 0,
    default: own,
    ...more,
  });
  const sizes = (direction: string): SchemaItem => {
    const { width, height, start, end } = recordOf(orient[direction]);
    // `show` carries the direction that the rows belong to, matching the values of the select
    // above them. The maximum of 100 goes to width and height alone.
    const [show, max] = [direction, 100];
    return {
      key: direction,
      children: [
        number(t('kuandubaifenbi'), 'width', width, { show, max }),
        number(t('gaodubaifenbi'), 'height', height, { show, max }),
        number(t('kaishi'), 'start', start, { show }),
        number(t('jieshu'), 'end', end, { show }),
      ],
    };
  };
  return [
    { title: t('suodingchuangkou'), key: 'lock', widget: 'switch', default: settings.lock },
    { title: t('anshujuzhi'), key: 'fixed', widget: 'switch', default: settings.fixed },
    {
      key: 'orient',
      children: [
        {
          title: t('fangxiang'),
          key: 'value',
          widget: 'select',
          default: orient.value,
          option: [
            { name: t('hengxiang'), value: 'horizontal' },
            { name: t('zongxiang'), value: 'vertical' },
          ],
          children: [sizes('horizontal'), sizes('vertical')],
        },
      ],
    },
  ];
}

/**
 * A type without an entry here gets a dialog with just the name.
 */
const ROWS: Readonly<Record<number, (button: ToolbarButton) => SchemaItem[]>> = {
  [TRUNCATION]: buildTruncationCTL,
  [ZOOM]: buildDataZoomCTL,
};

const nameOf = (type: number) => chartshow.t(TOOLBAR_ACTIONS[type]?.name);

/** Asks for the name of a button and for the settings of its kind. */
async function edit(button: ToolbarButton, context: PanelContext): Promise<ToolbarButton | null> {
  // The builders replace CTL on this copy, so a cancelled dialog leaves the record in the list as
  // it was.
  const draft = { ...button };
  const rows = ROWS[Number(button.type)]?.(draft);
  const items: SchemaItem[] = [
    { title: t('mingcheng'), key: 'text', widget: 'input', default: button.text ?? nameOf(button.type) },
    ...(rows ? [{ key: 'CTL', children: rows }] : []),
  ];
  const edited = await editItems({ title: nameOf(button.type), width: 420 }, items, context);
  if (!edited) return null;
  // Settings without a row, such as `defaultEnabled`, can come only from the draft, so the answers
  // are merged into it.
  const next = mergeRecords(draft, edited);
  // The answer passes through countOf once more: an emptied field gives '', which becomes 1.
  if (Number(next.type) === TRUNCATION) next.CTL = { ...next.CTL, initNum: countOf(next.CTL?.initNum) };
  return next;
}

/** The buttons of a widget's own toolbar, each kind at most once. The menu has what the previewed widget can do. */
export class toolbar extends ListControl<ToolbarButton> {
  constructor(item: SchemaItem, context: PanelContext) {
    super(item, (entries) => ({
      nameOf: ({ text, type }) => text || nameOf(type),
      addLabel: t('tianjiaanniu'),
      kinds() {
        const own = item.options as { name: string; type?: unknown }[] | undefined;
        // Kinds set by the item replace the built-in ones. Without a type, the place counts from
        // one, so the third gets the key '3'.
        if (own) return own.map(({ name, type }, place) => ({ key: String(type ?? place + 1), label: name }));
        const widget = context.preview();
        // Without a previewed widget the whole set is offered, and so is an action that has no
        // `isOffered`.
        return Object.entries(TOOLBAR_ACTIONS)
          .filter(([, { isOffered }]) => !widget || (isOffered?.(widget) ?? true))
          .map(([key]) => ({ key, label: nameOf(Number(key)) }));
      },
      async create(kind) {
        const type = Number(kind);
        // The list is read at the moment of the choice, and both sides are compared as numbers, so
        // a stored '4' blocks a second 4.
        if (!entries().some((button) => Number(button.type) === type)) return edit({ type }, context);
        new messageDox({ content_title: t('tishi'), content: t('cigongjuanniuyicunzai'), fn: () => {} }).show();
        return null;
      },
      edit: (button) => edit(button, context),
    }));
  }
}
