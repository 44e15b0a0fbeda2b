/*
 * Takes dashboard records through `readSetting` and `getSaveData` and checks what comes out.
 * Sample reports go in as they are stored, a config made by hand shows what becomes of rows,
 * colours and unfamiliar members, and a marked copy of one sample shows which records lose members
 * on the way. The helper `saved` adds a round through JSON, so that members holding undefined drop
 * out as they would in storage.
 */
import mapValues from 'lodash/mapValues';
import { expect, test } from 'vitest';
import { reports } from '../../../sample-server/data/reports';
import { workshopScreen } from '../../../sample-server/data/reports/workshopScreen';
import type { DashboardConfig } from '../../contracts/dashboard';
import { isRecord } from '../../kernel/records';
import { readSetting } from './read';
import { getSaveData } from './save';

const saved = (setting: unknown): DashboardConfig => JSON.parse(JSON.stringify(getSaveData(readSetting(setting))));
/**
 * `Object(setting)` makes an empty object of null or undefined, so a report without a setting is
 * passed over instead of making `Object.hasOwn` throw.
 */
const dashboards = reports.filter(({ type, setting }) => type === 3 && Object.hasOwn(Object(setting), 'charts'));

test.each(dashboards.map(({ id, setting }) => [id, setting]))('report %i is saved as it was loaded', (_id, setting) => {
  const record = JSON.parse(JSON.stringify(setting));
  expect(saved(record)).toMatchObject(record);
});

test('an older dashboard is saved as what it was read as, and then stays so', () => {
  const { setting } = reports.find(({ id }) => id === 9002)!;
  const once = saved(setting);
  // The toolbar is saved in its normalised form, so `{}` asks only that there is one.
  expect(once).toMatchObject(JSON.parse(JSON.stringify({ ...readSetting(setting), toolbar: {} })));
  expect(saved(once)).toEqual(once);
});

test('rows, fields and members that no panel knows survive; colours that somebody fixed become plain', () => {
  // Both rows look like colours, with no key beyond `mode` and `color`. Outside a member such as
  // `data`, the first would shrink to `{ mode: 'auto' }` and lose its red.
  const rows = [{ mode: 'auto', color: 'red' }, { mode: 'manual' }];
  const source = { name: '变速箱', type: 1, response_data: rows };
  const color = { mode: 'auto', fields: [{ field: '大区' }], palette: 'warm' };
  const fixed = { mode: 'manual', light: '#112233', dark: '#000000' };
  const config = {
    ...readSetting({}),
    appearanceVersion: 3,
    visualTheme: { presetId: 'deep-sea' },
    own: { a: 1 },
    canvas: { scaling: 'fill', own: 2, style: { background: fixed } },
    layout: { mode: 'free', items: { a: { x: 1, y: 2, rotate: 30 } } },
    charts: [
      { id: 'a', data: { rows }, visualEncodings: { version: 1, color }, option: { dataConfig: { data: rows } } },
    ],
    data: { dataConfig: [source] },
  } as unknown as DashboardConfig;
  const record = getSaveData(config);
  expect(record).toMatchObject({
    ...{ appearanceVersion: 1, theme: {}, own: { a: 1 } },
    canvas: { scaling: 'fill', own: 2, width: 1920, style: { background: '#112233' } },
    layout: { items: { a: { rotate: 30 } } },
    charts: [{ visualEncodings: { color } }],
  });
  expect(record).not.toHaveProperty('visualTheme');
  expect(record.data).toBe(config.data);
  expect(record.charts[0]).toMatchObject({ data: { rows }, option: { dataConfig: { data: rows } } });
});

test('what nobody here knows of an older record is saved again, as long as the record that it stands in goes on', () => {
  const places = new Map<string, string>();
  const mark = (node: unknown, path: string): unknown => {
    if (Array.isArray(node)) return node.map((entry) => mark(entry, `${path}[]`));
    if (!isRecord(node)) return node;
    // The name is noted before the walk goes down; otherwise the first child would count the same
    // size and get the same name.
    const name = `ofTomorrow${places.size}`;
    places.set(name, path);
    return { ...mapValues(node, (entry, key) => mark(entry, `${path}.${key}`)), [name]: name };
  };
  const saved = JSON.stringify(getSaveData(readSetting(mark(structuredClone(workshopScreen.setting), ''))));
  // The quotes and the colon keep `ofTomorrow1` from being found in `ofTomorrow12`, or as a mere
  // value.
  const lost = [...places].filter(([name]) => !saved.includes(`"${name}":`)).map(([, path]) => path);
  const ended =
    /(textStyle(\.txtStyle)?|dynamicConfig|customStyle|chartStyle(\.customRadius)?|clickEvent\[\]|config\.layout)$/;
  expect(lost.filter((path) => !ended.test(path))).toEqual([]);
});
