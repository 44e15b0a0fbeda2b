/*
 * Checks the conversions between the designer's panels and the record of a widget. Panel input
 * goes through dynamicToV2 or eventToV2, and the echo functions turn results back into a panel.
 * Drill levels are taken to their older form and back in a similar way. The current interactions
 * that are passed in show what a panel replaces, removes or leaves alone.
 */
import { expect, test } from 'vitest';
import type { Interactions, SavedField } from '../../contracts/widget';
import { dynamicToV2, eventToV2, v2ToDynamicEcho, v2ToEventEcho } from './interactions';
import { drillLevelToLegacy, drillLevelToV2 } from './upgradeFields';

test.each([
  [{ open: false, type: 2, interval: 5 }, null],
  [{ open: true, type: 2, interval: 5 }, { interval: 5 }],
  [{ open: true, type: 2, interval: '' }, {}],
  [{ open: true, type: 1, time: [8, 9], interval: 5 }, { schedule: [8, 9] }],
  [{ open: true, animation: { open: 'true', duration: 300 } }, { animation: { duration: 300 } }],
])('the timed refresh %j', (refresh, autoRefresh) => {
  expect(dynamicToV2({ refresh }).autoRefresh).toEqual(autoRefresh);
  // With both keys present autoRefresh wins, so the open refresh beside it must not show through.
  expect(dynamicToV2({ refresh: { open: true }, autoRefresh: refresh }).autoRefresh).toEqual(autoRefresh);
});

test('a carousel is on or not there, and other interactions stay', () => {
  const current = { toolbar: [1], tooltipCarousel: { open: true } };
  const tab = (open: unknown) => dynamicToV2({ marquee: { open, interval: 5, speed: null } }, current).interactions;
  expect(tab(true)).toEqual({ toolbar: [1], tooltipCarousel: { open: true, interval: 5 } });
  // Only the boolean true switches a carousel on; the text 'true' removes the current one from the
  // result.
  expect(tab('true')).toEqual({ toolbar: [1] });
  expect(current.tooltipCarousel).toEqual({ open: true });
  expect(v2ToDynamicEcho({ schedule: [3], interval: 5 }).refresh).toMatchObject({ type: 1, time: [3], interval: 5 });
  expect([dynamicToV2(null), eventToV2('x')]).toEqual([{}, {}]);
});

const clicks: [object[], Interactions['click']][] = [
  [[], undefined],
  [
    [
      { position: '1', eventType: 1 },
      { position: 2, eventType: 2 },
    ],
    { dataPoint: 'crossFilter', axisLabel: { type: 'drill', position: 2 } },
  ],
  [
    [{ position: 'sales', eventType: 2 }, { eventType: 1 }],
    { dataPoint: [{ type: 'drill', position: 'sales' }, 'crossFilter'] },
  ],
  [
    [{ position: 1, eventType: 3 }],
    { dataPoint: { type: 'navigate', url: '', target: '_blank', position: 1, content: null } },
  ],
];

test.each(clicks)('the click events %j', (events, click) => {
  const current = { click: { dataPoint: 'drill' }, toolbar: [1] };
  const { interactions } = eventToV2({ clickEvent: { events } }, current);
  // An empty list of events removes the current drill, while the toolbar stays because the panel
  // doesn't name it.
  expect(interactions).toEqual({ toolbar: [1], ...(click && { click }) });
  // The echo fills in an empty responseEvent, and as an object is truthy, it is taken over on the
  // way back.
  expect(eventToV2(v2ToEventEcho(interactions), {}).interactions).toEqual({ ...interactions, responseEvent: {} });
});

const levels: [SavedField, object][] = [
  ['城市', { field: '城市', name: '城市', sort: 0, format: {}, type: '' }],
  [
    { field: 'city', name: '城市', sort: 'desc', type: 3, uuid: 'a', noSuchField: true },
    { name: '城市', sort: 2 },
  ],
  [
    { field: 'day', format: { date: 'yyyy', dateFormat: 'yyyy' }, type: 1 },
    { name: 'day', format: { date: 'yyyy' } },
  ],
];

test.each(levels)('the drill level %j has its form in the designer, and comes back', (level, legacy) => {
  const shown = drillLevelToLegacy(level);
  expect(shown).toMatchObject(legacy);
  // The way there and back must give an equal level, even for a plain text or a key such as
  // noSuchField.
  expect(drillLevelToV2(shown)).toEqual(level);
});
