/*
 * Draws the controls in a real page and checks what can be seen of them: that a larger title fits
 * together with its field, and that every look tried from the settings panel changes the picture.
 * pictureOf turns a drawn control into a text of boxes, colours, borders and fonts, so two
 * drawings can be compared as strings.
 */
import { afterEach, expect, test } from 'vitest';
import type { SchemaBlock } from '../../../charts/core/definition/ChartDefinition';
import type { LMChart } from '../../../charts/core/LMChart';
import { ChartFactory } from '../../../charts/types/ChartFactory';
import { deepCopy } from '../../../kernel/records';
import { sortOutData } from '../../records/schema/collect';
import { settingsIn } from '../../records/schema/Edits';
import { controlTypes } from '.';

const factory = new ChartFactory(controlTypes);
const drawn: LMChart[] = [];
afterEach(() => {
  // splice empties the list while handing out its widgets, so a later test doesn't destroy them
  // again.
  for (const widget of drawn.splice(0)) widget.destroy();
  document.body.replaceChildren();
});

/** What can be seen of a control whose first option is chosen, whatever its elements say. */
async function pictureOf(type: string, schema: readonly SchemaBlock[]): Promise<string> {
  const holder = document.createElement('div');
  // Positions are part of the picture, so each drawing has to start in a body that holds nothing
  // else. An earlier holder would push this one down.
  document.body.replaceChildren(holder);
  const settings = sortOutData(schema);
  // The default is switched on so that an option is chosen, as looks that belong to a chosen
  // option would otherwise not show.
  const effect = { ...Object(settings.filterEffect), setDefault: true, dynamicDefault: true, start: 2, end: 5 };
  const field = { name: '数量', field: '数量', uuid: 'a', type: 2 };
  const widget = factory.createChart(type, holder, {
    ...{ id: 'a', type, version: 2, extensions: {}, interactions: {} },
    dimensions: [field],
    measures: [{ ...field, aggregate: 'head' }],
    chartConfig: { ...settings, filterEffect: effect },
  } as never)!;
  drawn.push(widget);
  widget.setStyle({ width: '400px', height: '300px' });
  widget.ensureRuntimeInit();
  await widget.update(null, { columns: ['数量'], data: [[2], [5], [9]] });
  return [...holder.querySelectorAll('*')]
    .filter((element) => element.checkVisibility())
    .map((element) => {
      const { x, y, width, height } = element.getBoundingClientRect();
      const look = getComputedStyle(element);
      const border = [look.borderBottomWidth, look.borderBottomColor];
      const font = [look.color, look.fontSize, look.fontWeight, look.textDecorationLine];
      return [x, y, width, height, look.backgroundColor, border, font].join();
    })
    .join('\n');
}

test.each(['TextDropDown', 'Radio'])('a larger title of a %s is seen whole, and so is its field', async (type) => {
  const holder = document.body.appendChild(document.createElement('div'));
  const title = { show: true, text: '大区' };
  const widget = factory.createChart(type, holder, {
    ...{ id: 'a', type, version: 2, extensions: {}, interactions: {} },
    container: { title, titleStyle: { textStyle: { fontSize: '24px' } } },
  } as never)!;
  drawn.push(widget);
  widget.setStyle({ width: '200px', height: '72px' });
  widget.ensureRuntimeInit();
  const element = holder.querySelector<HTMLElement>('.lmdashboard-chart_control_title')!;
  // A scrollHeight above the clientHeight would mean that part of the title is cut off.
  expect(element.clientHeight).toBeGreaterThanOrEqual(element.scrollHeight);
  expect(element.getBoundingClientRect().height).toBeGreaterThanOrEqual(24);
  const [frame, field] = [holder.firstElementChild!, holder.querySelector('.lmdashboard-chart_container')!];
  // One pixel of slack allows for fractional positions.
  expect(field.getBoundingClientRect().bottom).toBeLessThanOrEqual(frame.getBoundingClientRect().bottom + 1);
});

/**
 * Sample looks by kind of settings widget; kinds that are not listed are not tried. A sample has
 * to differ from the default of the setting, or the picture stays the same and counts as unseen.
 */
const LOOKS: Record<string, unknown[]> = {
  colorPicker: ['#ff0000'],
  slider: [7],
  fontStyle: [{ color: '#ff0000' }, { fontSize: 25 }, { fontWeight: 'bold' }, { textDecoration: 'underline' }],
};

test.each(controlTypes.map(({ type }) => type))(
  'every look that the panel of a %s offers can be seen',
  async (type) => {
    const schema = factory.createChart(type, document.createElement('div'))!.getJsonConfig();
    const plain = await pictureOf(type, schema);
    const unseen: unknown[] = [];
    for (const [place, { key, widget, show }] of settingsIn(schema).entries()) {
      // Some count only beside others.
      for (const look of show === undefined ? (LOOKS[String(widget)] ?? []) : []) {
        // A fresh copy for each look keeps changes from adding up. The index finds the same
        // setting in the copy.
        const changed = deepCopy(schema);
        settingsIn(changed)[place]!.default = look;
        if ((await pictureOf(type, changed)) === plain) unseen.push([key, look]);
      }
    }
    // The pairs are collected first, so one failure names all the looks that made no difference.
    expect(unseen).toEqual([]);
  },
);
