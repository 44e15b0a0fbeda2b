/*
 * Asks in a dialog how bars stand for the numbers of a column, and gives back a record of
 * settings. The saved settings fill the form. What the author enters is merged over them, for an
 * attempt while the dialog is open as for the final answer.
 */
import { chartshow } from '../../../charts/core/base/chartshow';
import { mergeRecords, type PlainRecord } from '../../../kernel/records';
import type { PanelContext, SchemaItem } from '../contracts';
import { editItems, fillItems } from '../editItems';
import { type TextKey, t } from '../toolkit';

const OF_DATA = 1;
/**
 * Serves as the show of the number input too, which ties that input to this choice.
 */
const FIXED = 2;

/** One end of the bars: where the data ends, or a number. */
const end = (title: TextKey, key: string, value: number): SchemaItem => ({
  key,
  children: [
    {
      title: t(title),
      key: 'type',
      widget: 'select',
      default: OF_DATA,
      show: true,
      option: [
        { name: t('shujudezhi'), value: OF_DATA },
        { name: t('gudingdezhi'), value: FIXED },
      ],
      children: [{ title: t('zhi'), key: 'value', widget: 'input', type: 'number', default: value, show: FIXED }],
    },
  ],
});

const colour = (title: TextKey, key: string, own: string): SchemaItem => ({
  key,
  children: [{ title: t(title), key: 'color', widget: 'colorPicker', default: own, show: true }],
});

const form = (): SchemaItem[] => [
  {
    title: t('xianshijindutiao'),
    key: 'open',
    widget: 'switch',
    default: false,
    children: [
      end('zuixiaozhi', 'min', 0),
      end('zuidazhi', 'max', 1),
      colour('zhengzhiyanse', 'positiveValue', '#F56C6C'),
      colour('fuzhiyanse', 'negativeValue', '#67C23A'),
      { title: t('zhixianshijindutiao'), key: 'onlyBar', widget: 'switch', default: false, show: true },
    ],
  },
];

/** Asks how the numbers of a column show as bars. What only others know of them stays. Null means cancelled. */
export async function editProgress(
  { showValue, ...saved }: PlainRecord,
  context: PanelContext,
  changed: (bar: PlainRecord) => void,
): Promise<PlainRecord | null> {
  // The form knows onlyBar but not showValue, so { open: true, showValue: false } becomes { open:
  // true, onlyBar: true }. Any other showValue is just dropped.
  const bar = showValue === false ? { ...saved, onlyBar: true } : saved;
  const withValues = (values: PlainRecord) => mergeRecords(bar, values);
  const dialog = {
    title: chartshow.t('jindutiao'),
    width: 400,
    changed: (values: PlainRecord) => changed(withValues(values)),
  };
  const values = await editItems(dialog, fillItems(form(), bar), context);
  // A null from the dialog is passed on unmerged, so that cancelling differs from an answer
  // without changes.
  return values && withValues(values);
}
