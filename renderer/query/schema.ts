/*
 * Describes the settings of a query panel as a tree of plain data, built once when the module
 * loads. Titles, choice names and the button's default text are getters, so each read translates
 * anew. A child's `show` is matched against the value of the item that holds it, which is how
 * switching the panel on or picking a style reveals further settings.
 */
import { PANEL_BACKGROUND } from './records';
import { type TextKey, t } from './texts';

/** How a setting is edited. */
export const WIDGET = { TEXT: 1, SELECT: 2, SWITCH: 4, COLOUR: 5, GROUP: 29, PARAMS: 50 } as const;

export interface SchemaItem {
  readonly title: string;
  key: string;
  widget: number;
  default: unknown;
  option?: { readonly name: string; value: string }[];
  size?: 'small';
  /** The value, or the values, of the item above with which this one shows. */
  show?: boolean | string | string[];
  /**
   * Nesting only decides what shows when. The values lie flat: getParamsButtonConfig reads
   * `queryStyle`, `position` and `defaultUnfold` side by side in `panelStyles`.
   */
  children?: SchemaItem[];
}

/** Texts are translated when they are read, so that a schema follows the language of the page. */
const item = (title: TextKey | '', more: Omit<SchemaItem, 'title'>): SchemaItem =>
  Object.defineProperty(more as SchemaItem, 'title', { get: () => t(title || null), enumerable: true });
const choice = (name: TextKey, value: string) => ({
  get name() {
    return t(name);
  },
  value,
});

const { TEXT, SELECT, SWITCH, COLOUR, GROUP, PARAMS } = WIDGET;

/**
 * Matches `queryStyle`: '1' reveals position, unfolding and background, while the default '2'
 * reveals only `defaultOpen`.
 */
const inPanel = { show: '1' };
const whenOpen = { show: true };

/** What an author can set of a query panel, for this and other property forms. */
export const paramsJsonConfig: { readonly title: string; key: string; children: SchemaItem[] }[] = [
  {
    get title() {
      return t('chaxunyangshishezhi');
    },
    key: 'panelStyles',
    children: [
      item('chaxunmianban', {
        key: 'isOpen',
        widget: SWITCH,
        default: false,
        children: [
          item('chushihuachaxun', { key: 'initLoad', widget: SWITCH, default: true, ...whenOpen }),
          item('chaxunyangshi', {
            key: 'queryStyle',
            widget: GROUP,
            default: '2',
            option: [choice('mianbanzhankai', '1'), choice('anniudankuang', '2')],
            size: 'small',
            ...whenOpen,
            children: [
              item('mianbanweizhi', {
                key: 'position',
                widget: SELECT,
                default: '1',
                option: [choice('dingbu', '1'), choice('zuoce', '2')],
                ...inPanel,
              }),
              item('morenzhankai', { key: 'defaultUnfold', widget: SWITCH, default: true, ...inPanel }),
              item('mianbanbeijingse', {
                key: 'panelBackground',
                widget: COLOUR,
                default: PANEL_BACKGROUND,
                ...inPanel,
              }),
              item('morendankuang', { key: 'defaultOpen', widget: SWITCH, default: false, show: '2' }),
            ],
          }),
          item('anniuwenzi', {
            key: 'buttonName',
            widget: TEXT,
            // This getter survives because `item` adds the title to the very object it is given.
            // Copying that object with a spread would read the text once and fix it in the
            // language of that moment.
            get default() {
              return t('chaxun');
            },
            ...whenOpen,
          }),
          item('wenziyanse', { key: 'color', widget: COLOUR, default: '#fff', ...whenOpen }),
          item('anniuyanse', { key: 'bgColor', widget: COLOUR, default: '#4E89FB', ...whenOpen }),
        ],
      }),
    ],
  },
  {
    // With the key below and that of its child, this gives the path
    // `paramsManagement.paramsConfig`, from which getParamsConfig takes the parameters.
    get title() {
      return t('chaxuntiaojianguanli');
    },
    key: 'paramsManagement',
    children: [item('', { key: 'paramsConfig', widget: PARAMS, default: null })],
  },
];
