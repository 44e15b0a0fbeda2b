import type { WarningRule } from '../../../contracts/widget';
import { isGiven, isRecord, type PlainRecord, recordOf } from '../../../kernel/records';
import { echoConfig } from '../../records/schema/echo';
import { settingsOf } from '../../table/rules/warnings';
import type { SchemaItem } from '../contracts';
import { type TextKey, t } from '../toolkit';

/** What a rule can change about a cell or a text, each with a switch of its own. */

export type Effect = NonNullable<WarningRule['styleEffect']>;

const FONT = {
  fontFamily: 'sans-serif',
  fontSize: 12,
  fontWeight: 'normal',
  fontStyle: 'normal',
  textDecoration: 'none',
  color: { mode: 'auto' },
};

const setting = (key: string, title: TextKey, widget: string, more: SchemaItem = {}): SchemaItem => ({
  key,
  title: t(title),
  widget,
  ...more,
});

const choice = (key: string, title: TextKey, ...options: (readonly [name: TextKey | '-' | '%', value: unknown])[]) =>
  setting(key, title, 'select', {
    option: options.map(([name, value]) => ({ name: name === '-' || name === '%' ? name : t(name), value })),
  });

export const tableWarnSettings = (): SchemaItem[] => [
  choice('borderStyle', 'biankuangleixing', ['xi', 'thin'], ['zhongdeng', 'medium'], ['cu', 'thick']),
  setting('borderColor', 'biankuangyanse', 'colorPicker'),
  setting('backgroundColor', 'beijingse', 'colorPicker'),
  setting('indent', 'wenzisuojin', 'input', { type: 'number', min: 0, default: 2 }),
  setting('textStyle', 'zitishezhi', 'fontStyle', { default: FONT }),
  choice('quantile', 'fenwei', ['moren', 0], ['qianfenwei', 1], ['wanfenwei', 2]),
  // Formats keep their decimals under these codes.
  choice('decimal', 'xiaoshuwei', ['moren', 0], ['1wei', 1], ['2wei', 2], ['3wei', 3], ['4wei', 4], ['5wei', 15]),
  choice('multiplier', 'beilv', ['-', 0], ['qian', 1], ['wan', 2], ['baiwan', 3], ['yi2', 4], ['%', 5]),
  setting('emptyReplace', 'kongzhitihuan', 'input'),
  setting('prefix', 'tianjiaqianzhui', 'input'),
  setting('suffix', 'tianjiahouzhui', 'input'),
  setting('image', 'tupian', 'customIcon'),
];

const isOfToday = (tableWarn: unknown): boolean =>
  isRecord(tableWarn) && Object.values(tableWarn).every((entry) => isRecord(entry) && 'isOpen' in entry);

/**
 * A rule of a table whose look stands where all that counts for cells is found, in the form of today. What no setting
 * offers stays in it, such as an alignment.
 */
export function tableLook({ stylesConfig, ...rule }: PlainRecord): WarningRule {
  const effect = recordOf(rule.styleEffect ?? stylesConfig);
  const { tableWarn, type, label, frequency, ...plain } = effect;
  if (isOfToday(tableWarn) || Object.keys(plain).every((key) => key === 'color')) return rule;
  const own = [tableWarn, effect.stylesConfig].find(isRecord) ?? plain;
  const { font, underline, bgcolor, color, textStyle, ...looks } = Object.fromEntries(settingsOf(own));
  const { name, size, bold, italic } = recordOf(font);
  const text = {
    ...(isGiven(name) && { fontFamily: name }),
    ...(isGiven(size) && { fontSize: size }),
    ...(Boolean(bold) && { fontWeight: 'bold' }),
    ...(Boolean(italic) && { fontStyle: 'italic' }),
    ...(Boolean(underline) && { textDecoration: 'underline' }),
    ...(isGiven(color) && { color }),
    ...recordOf(textStyle),
  };
  const shown = {
    ...(bgcolor !== undefined && { backgroundColor: bgcolor }),
    ...looks,
    ...(Object.keys(text).length > 0 && { textStyle: text }),
  };
  const open = Object.entries(shown).map(([key, value]) => [key, { isOpen: true, value }]);
  return { ...rule, styleEffect: { type: 2, tableWarn: Object.fromEntries(open) } };
}

/** The settings as a form, filled with those of a rule: each shows its value while it is switched on. */
export function tableWarnForm({ tableWarn, color }: Effect): SchemaItem[] {
  // A rule that only has a colour gives it to the text.
  const saved = tableWarn ?? (color && { textStyle: { isOpen: true, value: { color } } });
  const groups = tableWarnSettings().map(
    ({ key, title, ...own }): SchemaItem => ({
      key,
      children: [
        {
          key: 'isOpen',
          title,
          widget: 'switch',
          default: false,
          children: [{ ...own, key: 'value', show: true }],
        },
      ],
    }),
  );
  return echoConfig([{ key: 'tableWarn', children: groups }], { tableWarn: saved }) as SchemaItem[];
}

/** What the form says, as rules keep it: each setting, also one that never had a value. */
export const readTableWarn = ({ tableWarn }: PlainRecord): Effect['tableWarn'] =>
  Object.fromEntries(
    tableWarnSettings().map(({ key = '' }) => {
      const own = isRecord(tableWarn) && isRecord(tableWarn[key]) ? tableWarn[key] : {};
      return [key, { isOpen: Boolean(own.isOpen), value: own.value ?? null }];
    }),
  );
