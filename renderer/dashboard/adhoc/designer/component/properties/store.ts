import isEqual from 'lodash/isEqual';
import { defaultContainerConfig } from '../../../../../charts/core/definition/defaults';
import { ChartFactory } from '../../../../../charts/types/ChartFactory';
import type { ChartOptionV2 } from '../../../../../contracts/widget';
import type { ComponentPageConfig } from '../../../../../contracts/workspace';
import { isRecord, mergeRecords, type PlainRecord, recordOf } from '../../../../../kernel/records';
import type { SchemaItem } from '../../../../designer-panels/contracts';
import { beginningOf } from '../../../../records/newWidget';
import { type OpenSettings, openSettings } from '../../../../records/schema/open';
import { storeSettings } from '../../../../records/schema/store';
import { widgetTypes } from '../../../../runtime/types';
import { olderAngles } from '../../../chart/legend';

/** The chart itself, whose settings each type has for itself, and the frame around it, which stays with the component. */
export type PropertyTab = 'chart' | 'container';

const marking = new Map<string, boolean>();

/** Whether values can be marked in widgets of a type. */
export function canMark(type: string): boolean {
  let isPossible = marking.get(type);
  if (isPossible === undefined) {
    const sample = new ChartFactory(widgetTypes).createChart(type, document.createElement('div'));
    isPossible = Boolean(sample?.definitions.supportWarn);
    sample?.destroy();
    marking.set(type, isPossible);
  }
  return isPossible;
}

/** Opens what can be set of a widget; nothing for a type that nobody has. */
export function openProperties(widget: ChartOptionV2, tab: PropertyTab): OpenSettings<SchemaItem> | undefined {
  // Nobody sees this one: it knows what its type has.
  const sample = new ChartFactory(widgetTypes).createChart(widget.type, document.createElement('div'));
  if (!sample) return undefined;
  const schema =
    tab === 'chart' ? sample.getJsonConfig() : (sample.getJsonContainerConfig() ?? defaultContainerConfig());
  sample.destroy();
  return openSettings(schema as SchemaItem[], widget, tab, { widget: sample });
}

/** The settings of a widget that a tab edits, in the form in which it stores them. */
export function collected(widget: ChartOptionV2, tab: PropertyTab): PlainRecord {
  const stored = storeSettings(widget, tab, []);
  if (tab === 'container') return stored.container;
  const { adHocRuntime: _marker, ...extensions } = recordOf(stored.extensions);
  return { ...stored.chartConfig, extensions };
}

/** What is different in a record. Null stands for what is gone. */
export function changesOf(before: PlainRecord, after: PlainRecord): PlainRecord {
  const keys = new Set([...Object.keys(before), ...Object.keys(after)]);
  const changes: PlainRecord = {};
  for (const key of keys) {
    const [old, next] = [before[key], after[key]];
    if (isEqual(old, next)) continue;
    changes[key] = isRecord(old) && isRecord(next) ? changesOf(old, next) : (next ?? null);
  }
  return changes;
}

/** The component with changed settings. Only what its author has changed is kept: all else follows its type. */
export function withSettings(config: ComponentPageConfig, tab: PropertyTab, changes: PlainRecord): ComponentPageConfig {
  const { chartType, chartProperties, componentStyle } = config;
  if (tab === 'container') return { ...config, componentStyle: mergeRecords(componentStyle, changes) };
  const known = mergeRecords(chartProperties[chartType] ?? {}, outdatedBy(changes));
  const own = mergeRecords(known, chartType === 'Richtext' ? withText(changes) : changes);
  return { ...config, chartProperties: { ...chartProperties, [chartType]: own } };
}

/** The component as another type of chart. One that it hasn't been yet begins as a new widget does. */
export function withChartType(config: ComponentPageConfig, chartType: string): ComponentPageConfig {
  const { chartProperties } = config;
  const extensions = beginningOf(chartType);
  if (chartProperties[chartType] || Object.keys(extensions).length === 0) return { ...config, chartType };
  return { ...config, chartType, chartProperties: { ...chartProperties, [chartType]: { extensions } } };
}

/** Older analyses have warning lines and angles of labels in places of their own, which count no more once these are set. */
function outdatedBy(changes: PlainRecord): PlainRecord {
  const gone: PlainRecord = {};
  if (recordOf(recordOf(changes.extensions).referenceLines).markLine) gone.xWarningLine = gone.yWarningLine = null;
  for (const axis of ['x', 'y'] as const) {
    if (recordOf(recordOf(changes[`${axis}Axis`]).axisLabel).rotate === undefined) continue;
    for (const place of olderAngles(axis)) gone[place] = null;
    gone[`${axis}Axis`] = { rotate: null };
  }
  return gone;
}

/** Components that are a text have it beside their settings, not among them. */
function withText(changes: PlainRecord): PlainRecord {
  const { txt, ...others } = recordOf(changes.chartBasic);
  if (txt === undefined) return changes;
  return { ...changes, chartBasic: others, txt: txt ?? '' };
}
