import { createDefaultVisualTheme } from '../../../charts/core/theme/dashboardPresets';
import { APPEARANCE_VERSION_THEME, type DashboardConfig } from '../../../contracts/dashboard';
import type { ChartOptionV2, VisualTheme } from '../../../contracts/widget';
import type { AdHocDataSet, AdHocPage, DashboardPageConfig, DeviceMode } from '../../../contracts/workspace';
import { isRecord, recordOf } from '../../../kernel/records';
import { createEmptyThemeDashboardConfig } from '../../records/newDashboard';
import { readSetting } from '../../records/read';
import { upgradeFilter } from '../filters/widget';
import { t } from '../texts';
import { type TitleField, titleFieldElement } from '../titles/tokens';
import { registerPageKind } from '../workspace/pageKinds';
import { followDevice } from './devices';
import { followComponents } from './follow';
import { withClickActions, withDefaultLinkage } from './linkage';
import { createPhoneConfig, PHONE } from './phone';

/** The dashboards of an analysis: one set of widgets, laid out for large screens and for phones. */

const VERSION = 2;
const DEVICES: readonly DeviceMode[] = ['pc', 'mobile'];

/** Pages of analyses keep the places that their author has chosen, and groups on phones stand close together. */
const createTheme = (): VisualTheme => {
  const theme = createDefaultVisualTheme();
  return { ...theme, overrides: { ...theme.overrides, dashboard: { gap: 0 } } };
};

/** Dashboards that nobody has dressed yet take the look of analyses. */
function withOwnTheme(config: DashboardConfig): DashboardConfig {
  if (config.appearanceVersion !== APPEARANCE_VERSION_THEME) return config;
  const usual = createDefaultVisualTheme();
  const { presetId, presetVersion = 1, overrides } = config.visualTheme ?? usual;
  const isUsual = presetId === usual.presetId && presetVersion === (usual.presetVersion ?? 1);
  const isTouched = Object.values(overrides ?? {}).some((entry) => isRecord(entry) && Object.keys(entry).length > 0);
  return isUsual && !isTouched ? { ...config, visualTheme: createTheme() } : config;
}

/** A page that was written by older clients says that it is one screen, however high it is. */
const SCREEN: Readonly<Record<DeviceMode, number>> = { pc: 1080, mobile: PHONE.height };

function withScreens(config: DashboardConfig, mode: DeviceMode): DashboardConfig {
  const { height, singleHeight } = config.canvas;
  const isGrown = Number(height) > SCREEN[mode] && (!singleHeight || Number(singleHeight) === Number(height));
  return isGrown ? { ...config, canvas: { ...config.canvas, singleHeight: SCREEN[mode] } } : config;
}

const PARTS = ['chartConfig', 'container', 'interactions', 'extensions'] as const;

/** What a server or a hand has left out of a widget is empty. */
function withParts(chart: ChartOptionV2): ChartOptionV2 {
  const missing = PARTS.filter((part) => !isRecord(chart[part]));
  const whole = missing.length > 0 ? { ...chart, ...Object.fromEntries(missing.map((part) => [part, {}])) } : chart;
  const { title } = whole.container;
  return !title || isRecord(title) ? whole : { ...whole, container: { ...whole.container, title: {} } };
}

/** A plain title that is bound to a field shows what is chosen there, in place of all of it. */
function withTitleField(chart: ChartOptionV2): ChartOptionV2 {
  const { title } = chart.container;
  if (title?.richText || !isRecord(title?.fieldBinding)) return chart;
  const { field, fieldName, ...binding } = title.fieldBinding as Partial<TitleField> & { fieldName?: string };
  const label = String(title.text || title.content || '');
  const piece = titleFieldElement({ ...binding, field: field || fieldName, label });
  return piece
    ? { ...chart, container: { ...chart.container, title: { ...title, richText: piece.outerHTML } } }
    : chart;
}

/** One stored widget in the form of today. */
function upgradeWidget(given: ChartOptionV2): ChartOptionV2 {
  const chart = withTitleField(upgradeFilter(withParts(given)));
  const { title } = chart.container ?? {};
  const hasOwnText = chart.type === 'Label' && title?.show !== false;
  return hasOwnText ? { ...chart, container: { ...chart.container, title: { ...title, show: false } } } : chart;
}

/** Widgets ask for their rows by their components, so that a page needs no data sets of its own. */
function readDevice(stored: unknown, mode: DeviceMode, isOlder: boolean): DashboardConfig {
  const config = readSetting(stored);
  const { charts, data } = config;
  const own: DashboardConfig = { ...config, charts: charts.map(upgradeWidget), data: { ...data, dataConfig: [] } };
  return withClickActions(withScreens(isOlder ? withOwnTheme(own) : own, mode));
}

/** Records that have the form of today. */
const known = new WeakSet<object>();

/** A stored configuration of any age, for both devices. One that has its form already stays the same record. */
export function normalizeDashboardPage(stored: unknown = {}): DashboardPageConfig {
  if (isRecord(stored) && known.has(stored)) return stored as DashboardPageConfig;
  const record = recordOf(stored);
  const devices = isRecord(record.deviceConfigs) ? record.deviceConfigs : undefined;
  // A dashboard for one device is older, whatever version it has of its own.
  const isOlder = !devices || (Number(record.version) || 0) < VERSION;
  const deviceMode = devices && record.deviceMode === 'mobile' && devices.mobile ? 'mobile' : 'pc';
  const pc = readDevice(devices ? (devices.pc ?? createPage()) : record, 'pc', isOlder);
  const phone = devices?.mobile ? readDevice(devices.mobile, 'mobile', isOlder) : createPhoneConfig(pc);
  const page: DashboardPageConfig = {
    ...(devices && record),
    version: VERSION,
    defaultLinkageEnabled: record.defaultLinkageEnabled === true,
    deviceMode,
    deviceConfigs:
      deviceMode === 'pc'
        ? { pc, mobile: followDevice(pc, phone, 'mobile') }
        : { pc: followDevice(phone, pc, 'pc'), mobile: phone },
  };
  known.add(page);
  return page;
}

const createPage = (): DashboardConfig => ({ ...createEmptyThemeDashboardConfig(), visualTheme: createTheme() });

export const createDashboardPage = (): DashboardPageConfig =>
  normalizeDashboardPage({ version: VERSION, deviceConfigs: { pc: createPage() } });

function withDevices(
  page: DashboardPageConfig,
  deviceConfigs: DashboardPageConfig['deviceConfigs'],
  more: object = {},
) {
  const next = { ...page, ...more, deviceConfigs };
  known.add(next);
  return next;
}

/** The page after one device's layout was edited; the other one follows. What links widgets follows from both. */
export function withDevice(given: DashboardPageConfig, mode: DeviceMode, config: DashboardConfig): DashboardPageConfig {
  const page = normalizeDashboardPage(given);
  const edited = withClickActions(withDefaultLinkage(config, page.defaultLinkageEnabled));
  const other: DeviceMode = mode === 'pc' ? 'mobile' : 'pc';
  const followed = followDevice(edited, page.deviceConfigs[other], other);
  return withDevices(page, { [mode]: edited, [other]: followed } as never, { deviceMode: mode });
}

/** Everybody filters all others of his data set, or only those that an author has named. */
export function withDefaultLinkageOn(given: DashboardPageConfig, isOn: boolean): DashboardPageConfig {
  const page = { ...normalizeDashboardPage(given), defaultLinkageEnabled: isOn };
  known.add(page);
  return withDevice(page, page.deviceMode, page.deviceConfigs[page.deviceMode]);
}

/** Another device is shown: no change of the dashboard. */
export const withDeviceMode = (page: DashboardPageConfig, deviceMode: DeviceMode): DashboardPageConfig =>
  withDevices(page, page.deviceConfigs, { deviceMode });

/** The page with its components as they are now; the same record when nothing has changed. */
export function followPage(
  stored: DashboardPageConfig,
  pages: readonly AdHocPage[],
  dataSets: readonly AdHocDataSet[] | null,
): DashboardPageConfig {
  const page = normalizeDashboardPage(stored);
  const byId = new Map(pages.map((own) => [String(own.id), own]));
  const { pc, mobile } = page.deviceConfigs;
  const next = followComponents(pc, byId, dataSets);
  if (next === pc) return page;
  const linked = withClickActions(withDefaultLinkage(next, page.defaultLinkageEnabled));
  return withDevices(page, { pc: linked, mobile: followDevice(linked, mobile, 'mobile') });
}

const componentsOf = ({ charts }: DashboardConfig): string[] =>
  charts.map(({ extensions }) => String(extensions?.adHocSource?.pageId ?? ''));

export const dashboardKind = registerPageKind('dashboard', {
  get label() {
    return t('dashboard');
  },
  tone: '#5d7fc4',
  createConfig: createDashboardPage,
  uses: (config, pageId) =>
    DEVICES.some((mode) => componentsOf(normalizeDashboardPage(config).deviceConfigs[mode]).includes(pageId)),
  follow: followPage,
});
