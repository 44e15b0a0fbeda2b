/*
 * Times the dialogs for filter scope, conditions and warnings with large inputs in a real page.
 * The first benchmark measures opening a dialog and compares it with creating plain selects. The
 * others go through `choice`, which opens a dialog in the first run and then times a single change
 * in it. The shared `charts`, `fields` and `context` supply the sizes that the names of the
 * benchmarks mention.
 */
import { bench } from '../../../e2e/kit/bench';
import type { ConditionGroup } from '../../contracts/condition';
import type { DashboardConfig, DataSource } from '../../contracts/dashboard';
import type { BoundField, ChartOptionV2, WarningRule } from '../../contracts/widget';
import { LmSelect } from '../../widgets/select/LmSelect';
import { editConditions } from './conditions/dialogs';
import type { PanelContext } from './contracts';
import './index';
import { editFilterScope } from './scope/scopeDialog';
import { editWarnings } from './warnings/WarnDialog';

const source: DataSource = { id: 1, name: '订单', type: 1, response_data: [{ 大区: '华东', 金额: 1 }] };

/**
 * Each widget uses the data id of `source`, so they all refer to the one dataset that the context
 * knows.
 */
const charts = Array.from(
  { length: 100 },
  (_, place) =>
    ({
      id: `w${place}`,
      type: 'Bar',
      container: { title: { text: `图表 ${place}` } },
      option: { dataConfig: { data_id: 1 } },
    }) as unknown as ChartOptionV2,
);
const fields: BoundField[] = Array.from({ length: 20 }, (_, place) => ({
  uuid: `f${place}`,
  name: `字段 ${place}`,
  type: 2,
}));

/**
 * Holds just what these dialogs are given to work with; the cast through `unknown` hides the rest
 * of the type, so a dialog that starts to need more fails when it runs, not when it is compiled.
 */
const context = {
  options: {},
  chart: { id: 'own', type: 'BaseTable' },
  page: { charts, layout: { mode: 'free', items: {} }, controlLayer: [] } as unknown as DashboardConfig,
  sources: [source],
  fields: () => ({ indexs: [], columns: fields, selectors: [], filters: [], tooltips: [] }),
  preview: () => undefined,
} as unknown as PanelContext;

/**
 * The last open dialog in document order. The non-null assertion only silences the compiler:
 * without an open dialog this is undefined, which `after` tests for.
 */
const dialog = () => [...document.querySelectorAll<HTMLElement>('.lm-modal-open')].at(-1)!;
const cancel = () => {
  dialog().querySelector<HTMLElement>('.lm-modal-footer button')!.click();
  // Removes the roots at once, so that no earlier dialog is left in the page for the next run.
  for (const root of document.querySelectorAll('.lm-modal-root')) root.remove();
};

let selects: LmSelect[] = [];

bench('the scope of a filter on a page with 100 widgets', {
  async run() {
    // Not awaited, because the benchmark goes on to work with the dialog while it is open.
    void editFilterScope([], context);
    // Reading the geometry forces the browser to lay out the page now, which brings that cost into
    // the measured time.
    dialog().getBoundingClientRect();
    // The dataset answers, and the lists of each row are filled.
    while (dialog().querySelector('.lmchart-scope_unknown')) await Promise.resolve();
    dialog().getBoundingClientRect();
  },
  baseline() {
    const place = document.createElement('div');
    document.body.append(place);
    // Two selects for each of the 100 widgets, laid out like the dialog, as the yardstick.
    selects = Array.from({ length: 200 }, () => new LmSelect(place, { size: 'small' }));
    place.getBoundingClientRect();
  },
  after() {
    // Serves both `run` and `baseline`: only the former leaves a dialog, only the latter fills
    // `selects`. `splice(0)` empties the list while handing over its selects.
    if (dialog()) cancel();
    for (const select of selects.splice(0)) select.destroy();
  },
  goal: 'at most 150 ms',
});

/** Opens a dialog once, and times a choice in it. */
const choice = (name: string, open: () => void, act: () => void) => {
  // Kept outside `run`, so that the dialog stays open between runs and the cost of opening falls
  // on the first one alone.
  let isOpen = false;
  bench(name, {
    run() {
      if (!isOpen) open();
      isOpen = true;
      act();
    },
    goal: 'at most 4 ms',
  });
};

choice(
  'one of 100 widgets is switched on',
  () => void editFilterScope([], context),
  () => dialog().querySelector<HTMLElement>('[role=row] + [role=row] input[type=checkbox]')!.click(),
);

const groups: ConditionGroup[] = [
  {
    logic: 1,
    params: Array.from({ length: 50 }, (_, place) => ({
      column: `字段 ${place % 20}`,
      data_type: 2,
      type: 1,
      value: place,
    })),
  },
];

choice(
  'one of 50 conditions compares with another number',
  () => void editConditions(groups, fields, () => {}),
  () => {
    const field = dialog().querySelector<HTMLInputElement>('[data-cell=value] input')!;
    // A new random number makes each run a real change. Assigning `value` in script fires no
    // event, so the next line dispatches the `input` event itself.
    field.value = String(Math.random());
    field.dispatchEvent(new InputEvent('input', { bubbles: true }));
  },
);

/**
 * Every rule has the same 50 conditions, so the dialog is opened with 20 times 50, or 1000,
 * conditions.
 */
const rules: WarningRule[] = Array.from({ length: 20 }, () => ({
  conditions: groups,
  styleEffect: { type: 2, color: '#f00' },
}));

choice(
  'one of 20 warnings covers the row',
  () => void editWarnings({ rules, context, changed: () => {} }),
  () => dialog().querySelector<HTMLElement>('input[type=radio]:not(:checked)')!.click(),
);
