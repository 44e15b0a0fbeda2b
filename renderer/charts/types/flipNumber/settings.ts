import { isRecord, type PlainRecord, recordOf } from '../../../kernel/records';
import { stripEmpty, themeText } from '../shared/elementStyles';

const affix = () => ({ text: '', textStyle: themeText('30px', '#000000'), padding: '0px' });

/** What a new counter has. */
export const flipSettings = () => ({
  prefix: affix(),
  number: {
    /** How many digits of the integer part show; empty: all. */
    integerDigits: '' as number | string,
    textStyle: themeText('30px', '#000000'),
    backgroundColor: 'transparent' as unknown,
    padding: '0px',
    marginLeft: '0px',
    marginRight: '0px',
  },
  numberBorder: {
    type: 'border',
    borderColor: 'var(--lm-border-color-base)' as unknown,
    imageUrl: '',
    top: 0,
    bottom: 0,
    left: 0,
    right: 0,
  },
  separator: { thousandSeparator: false, decimals: 0 as number | string, padding: '0px' },
  suffix: affix(),
  /** The value before any data. */
  columnsValue: 9999 as unknown,
});

export type FlipSettings = ReturnType<typeof flipSettings>;

const SECTIONS = ['prefix', 'number', 'numberBorder', 'separator', 'suffix'] as const;

const isFilled = (section: unknown) => isRecord(section) && Object.keys(section).length > 0;

/** The settings of a counter over those of a new one. Where the extensions hold any of them, they hold all. */
export function readFlipSettings(chartConfig: PlainRecord): FlipSettings {
  const extensions = recordOf(chartConfig.extensions);
  const saved = stripEmpty(SECTIONS.some((name) => isFilled(extensions[name])) ? extensions : chartConfig);
  const settings: PlainRecord = flipSettings();
  for (const name of SECTIONS) {
    const [base, own] = [recordOf(settings[name]), recordOf(saved[name])];
    const textStyle = { ...recordOf(base.textStyle), ...recordOf(own.textStyle) };
    settings[name] = { ...base, ...own, textStyle };
  }
  return settings as FlipSettings;
}
