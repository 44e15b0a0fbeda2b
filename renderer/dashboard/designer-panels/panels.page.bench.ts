/*
 * Measures what the form around the controls costs: opening the sections of the largest schema is
 * timed against building the same controls on a bare page. A second figure counts the elements
 * left in the document after fifty forms were opened and destroyed. The schema, and the list of
 * controls that its form really shows, are worked out once while the module loads, outside the
 * timed functions.
 */
import { bench, figure } from '../../../e2e/kit/bench';
import { ChartFactory } from '../../charts/types/ChartFactory';
import { typeRecords } from '../../charts/types/chartMap';
import { deepCopy } from '../../kernel/records';
import { tableTypes } from '../table';
import type { Form, PanelContext, SchemaItem } from './contracts';
import { layOut } from './index';
import { factoryOf } from './registry';

const context = {
  options: {},
  sources: [],
  fields: () => ({ indexs: [], columns: [], selectors: [], filters: [], tooltips: [] }),
  preview: () => undefined,
} as unknown as PanelContext;

const schemaOf = (type: string): SchemaItem[] => {
  const widget = new ChartFactory(tableTypes).createChart(type, document.createElement('div'))!;
  const schema = widget.getJsonConfig() as SchemaItem[];
  widget.destroy();
  return schema;
};

/**
 * Collects depth first the items for which a control can be built. A group without a factory adds
 * only its children; an item with both adds itself and then them.
 */
const controlsIn = (items: readonly SchemaItem[]): SchemaItem[] =>
  items.flatMap((item) => [...(factoryOf(item) ? [item] : []), ...controlsIn((item.children ?? []) as SchemaItem[])]);

const types = [...typeRecords.flatMap(({ entries }) => entries), ...tableTypes].map(({ type }) => type);
/**
 * Sorts by falling number of controls and takes the first; the sort is stable, so on a tie the
 * earlier type wins.
 */
const [largest] = types.map(schemaOf).sort((one, other) => controlsIn(other).length - controlsIn(one).length);

/**
 * The default copy is made anew at each call, so no form works on `largest` itself. The list from
 * querySelectorAll is static, so a title that stops matching once it is clicked does not upset the
 * loop.
 */
function open(items = deepCopy(largest!)): Form {
  const form = layOut(items, context, () => {});
  document.body.append(form.el);
  for (const title of form.el.querySelectorAll<HTMLElement>('.lmchart-section_title[aria-expanded="false"]'))
    title.click();
  return form;
}

/** The controls that a form shows, without their rows. */
const shown = (() => {
  // The same copy goes to the form and to the filter, so the keys looked up are those of the items
  // that were laid out.
  const items = deepCopy(largest!);
  const form = open(items);
  const built = controlsIn(items).filter(({ key, pkey }) => form.find(`${pkey}.${key}`)?.control);
  form.destroy();
  return built;
})();

let form: Form | undefined;
let bare: { el: HTMLElement; destroy(): void }[] = [];

bench(`all sections of the largest schema, ${shown.length} controls`, {
  run: () => {
    form = open();
    // Asking for the box forces the layout to happen now, so that it counts in the time; the
    // baseline does the same.
    form.el.getBoundingClientRect();
  },
  baseline: () => {
    const page = document.createElement('div');
    document.body.append(page);
    bare = shown.map((item) => {
      const control = factoryOf(item)!(item, context, undefined as never);
      page.append(control.el);
      return control;
    });
    page.getBoundingClientRect();
  },
  after: () => {
    form?.destroy();
    form = undefined;
    for (const control of bare.splice(0)) control.destroy();
  },
  goal: 'at most 1.3 times as long as its controls without rows',
});

figure('elements of fifty panels that are gone', {
  measure() {
    const before = document.querySelectorAll('*').length;
    // One element left behind by each form would show here as 50.
    for (let count = 0; count < 50; count++) open().destroy();
    return String(document.querySelectorAll('*').length - before);
  },
  goal: 'none',
});
