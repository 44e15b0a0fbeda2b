/*
 * Asks for the details of a calculation in two dialogs, one for comparing periods and one for
 * ranking. Both build rows of labelled selects and pass them to ask(), which resolves to the
 * collected details or to null. Choices live in the controls alone until read() gathers them, and
 * each control must be listed in parts so that it is destroyed when the dialog ends.
 */
import type { CalculationDetails } from '../../../contracts/widget';
import { type ElementWrapper, h } from '../../../widgets/base/h';
import { LmSelect } from '../../../widgets/select/LmSelect';
import type { SelectOption } from '../../../widgets/select/options';
import { openDialog } from '../../designer-panels/openDialog';
import { t } from '../texts';
import { CustomFormula } from './CustomFormula';

interface Dialog {
  title: string;
  rows: readonly ElementWrapper[];
  /** False keeps it open. */
  check?(): boolean;
  read(): CalculationDetails;
  parts: readonly { destroy(): void }[];
}

const ask = ({ title, rows, check, read, parts }: Dialog): Promise<CalculationDetails | null> =>
  openDialog({
    title,
    width: 420,
    content: h('div', 'lmchart-calculation').children(...rows).el,
    // Undefined is what keeps the dialog open. Without a check the optional call gives undefined
    // rather than false, so reading goes ahead.
    read: () => (check?.() === false ? undefined : read()),
    end: () => {
      for (const part of parts) part.destroy();
    },
  });

/** A name and its select. */
function choice<Value>(title: string, options: readonly SelectOption<Value>[], value: Value, onChange?: () => void) {
  const place = h('div', 'lmchart-calculation_control');
  const row = h('label', 'lmchart-calculation_row').children(h('span').innerText(title), place);
  const select = new LmSelect<Value>(place.el, { options, value, onChange });
  return { row, select };
}

/**
 * Values count from 1 in the order of the names, and these numbers are what gets saved: putting a
 * name in the middle would change the meaning of stored records.
 */
const numbered = (...names: string[]): SelectOption<number>[] =>
  names.map((label, place) => ({ label, value: place + 1 }));

/**
 * This and the two numbers below are places in the numbered lists of askPeriods and must follow
 * any change in their order.
 */
const OWN_FORMULA = 4;
const WEEK = 2;
const YEAR = 5;

/** A period has a counterpart in one that is as long or longer. Weeks lie in no month. */
export const canCompare = (cycle: number, loopCycle: number): boolean =>
  loopCycle >= cycle && (cycle !== WEEK || loopCycle === WEEK || loopCycle === YEAR);

/** Asks which periods of which field are compared, and how. It hands over all that it shows. */
export function askPeriods(
  { field, dimension, statisticalCycle = 1, loopCycle = 1, calcOrder = 1, customFormula }: CalculationDetails,
  fields: readonly string[],
): Promise<CalculationDetails | null> {
  const saved = field || dimension;
  // A saved field that is not on offer goes in front, so that the select can still show it.
  const names = saved && !fields.includes(saved) ? [saved, ...fields] : fields;
  const fieldChoice = choice(
    t('jisuanziduan'),
    names.map((name) => ({ label: name, value: name })),
    saved || names[0] || '',
  );
  // For weeks, 2, just 2 and 5 stay enabled; for months, 3, the options from 3 to 5 do.
  const loops = (cycle: number) =>
    numbered(t('qianyitian'), t('shangzhou'), t('shangyue'), t('shangjidu'), t('qunian')).map((option) => ({
      ...option,
      disabled: !canCompare(cycle, option.value),
    }));
  const cycleChoice = choice(
    t('tongjizhouqi'),
    numbered(t('ri'), t('zhou'), t('yue'), t('ji'), t('nian')),
    statisticalCycle,
    () => {
      const cycle = cycleChoice.select.getValue()!;
      loopChoice.select.setOptions(loops(cycle));
      // A period always compares with its own kind, so the cycle is a valid fallback: going from
      // days to months with loopCycle 2 sets it to 3. The options are renewed first, so that the
      // fallback is enabled by then.
      if (!canCompare(cycle, loopChoice.select.getValue()!)) loopChoice.select.setValue(cycle);
    },
  );
  // A saved pair that cannot be compared opens with the cycle on both sides.
  const isPossible = canCompare(statisticalCycle, loopCycle);
  const loopChoice = choice(t('duibileixing'), loops(statisticalCycle), isPossible ? loopCycle : statisticalCycle);
  const formula = new CustomFormula(customFormula);
  // It reads order and formulaRow, which are declared further down, so it must not run before both
  // exist.
  const showFormula = (): void => void formulaRow.is_show(order.select.getValue() === OWN_FORMULA);
  // Any saved calcOrder outside 1 to 3 opens as the custom formula.
  const order = choice(
    t('jisuanleixing'),
    numbered(t('duibizhi'), t('zengzhangzhi'), t('zengzhanglv'), t('zidingyigongshi')),
    calcOrder >= 1 && calcOrder < OWN_FORMULA ? calcOrder : OWN_FORMULA,
    showFormula,
  );
  const formulaRow = h('div', 'lmchart-calculation_row lmchart-calculation_row-wide').child(formula.el);
  showFormula();
  return ask({
    title: t('tongbihuanbishezhi'),
    rows: [fieldChoice.row, cycleChoice.row, loopChoice.row, order.row, formulaRow],
    // A faulty text in the hidden formula row does not hold up the other calculations.
    check: () => order.select.getValue() !== OWN_FORMULA || formula.check(),
    // One choice fills both field and dimension. The formula is handed over only while its
    // calculation is chosen; spreading false adds nothing.
    read: () => ({
      field: fieldChoice.select.getValue(),
      dimension: fieldChoice.select.getValue(),
      statisticalCycle: cycleChoice.select.getValue(),
      loopCycle: loopChoice.select.getValue(),
      calcOrder: order.select.getValue(),
      ...(order.select.getValue() === OWN_FORMULA && { customFormula: formula.value }),
    }),
    parts: [fieldChoice.select, cycleChoice.select, loopChoice.select, order.select, formula],
  });
}

export type Direction = Pick<CalculationDetails, 'sortType' | 'dimension'> & { name: string };

/** Asks how the values of a measure are ranked. */
export function askRank(
  { sortMode = 2, sortOrder = 1, sortType }: CalculationDetails,
  directions: readonly Direction[],
): Promise<CalculationDetails | null> {
  const mode = choice(t('paixufangshi'), numbered(t('shengxu'), t('jiangxu')), sortMode === 1 ? 1 : 2);
  const order = choice(t('binglie'), numbered('1, 2, 3, 4', '1, 2, 2, 4', '1, 2, 2, 3'), sortOrder);
  // The values are the direction objects themselves. Without a saved match the first is taken, so
  // directions must not be empty.
  const along = choice(
    t('jisuanfangxiang'),
    directions.map((direction) => ({ label: direction.name, value: direction })),
    directions.find((direction) => direction.sortType === sortType) ?? directions[0]!,
  );
  return ask({
    title: t('paimingshezhi'),
    rows: [mode.row, order.row, along.row],
    read: () => {
      // The name is only a label and stays out of the saved details.
      const { name: _name, ...direction } = along.select.getValue()!;
      return { sortMode: mode.select.getValue(), sortOrder: order.select.getValue(), ...direction };
    },
    parts: [mode.select, order.select, along.select],
  });
}
