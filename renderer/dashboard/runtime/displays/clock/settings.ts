/*
 * Turns the saved settings of a text clock into complete ones that clockText.ts can read without
 * checks for missing parts. The defaults are built from the theme's tokens, then the block from
 * the older place is laid over them, then the newer one. Times pass through flattenTimePeriods
 * before they are merged, so that both forms meet under the same flat keys.
 */
import { themeManager } from '../../../../charts/core/theme/ThemeManager';
import type { ThemeTokens } from '../../../../charts/core/theme/tokens';
import type { TextStyle } from '../../../../contracts/widget';
import { isRecord, mergeRecords, type PlainRecord, recordOf } from '../../../../kernel/records';
import type { DateSettings, TimeSettings, WeekSettings } from './clockText';

/** The settings of a clock. Saved ones stand in two places, and the times of day in two forms. */

export interface ClockSettings {
  chartBasic: { flexDirection: string; alignItems: string; delay: unknown };
  /**
   * May be empty or lack some of the texts, so a reader has to be ready for missing ones.
   */
  fixedTime: PlainRecord;
  date: DateSettings & { dateTextStyle: TextStyle; rightPadding: unknown };
  week: WeekSettings & { weekPosition: string; weekTextStyle: TextStyle; leftPadding: unknown };
  time: TimeSettings & { timePeriods__isShow: boolean; timePeriods__position: string; timeTextStyle: TextStyle };
}

/**
 * The theme's tokens are looked up at each call without an argument, or with undefined, so a later
 * call follows a change of theme.
 */
export function getDefaultOption(tokens: ThemeTokens = themeManager.tokens) {
  // Date and week share this one object within a result. A change made to it in place would show
  // in both.
  const small = { fontSize: tokens.fontSizeSubtitle, color: tokens.textColorPrimary };
  return {
    chartBasic: { flexDirection: 'column', alignItems: 'center', delay: 500 },
    fixedTime: {
      isFreezetime: false,
      freezeDate: '0000-00-00',
      freezeWeek: 'NULL',
      freezeTime: '00:00:00',
      freezeSession: 'NULL',
    },
    date: {
      showYear: true,
      showMounth: true,
      showDay: true,
      dateNumType: 0,
      dateJoinMark: 0,
      dateTextStyle: small,
      rightPadding: 5,
    },
    week: { isShowWeek: false, weekPosition: 'dateLast', weekType: 3, weekTextStyle: small, leftPadding: 5 },
    time: {
      showHour: true,
      showMinute: true,
      showSecond: true,
      timeNumType: 0,
      timeJoinMark: 0,
      timeType: 24,
      timePeriods__isShow: true,
      timePeriods__position: 'previous',
      timePeriods__type: 'en',
      timeTextStyle: { fontSize: tokens.fontSizeTitle, color: tokens.textColorPrimary },
    },
  };
}

/** A time block with the settings of its periods beside the others. */
export function flattenTimePeriods(time: unknown): PlainRecord {
  if (!isRecord(time)) return {};
  // A nested { isShow: false, type: 'zh' } becomes timePeriods__isShow and timePeriods__type. The
  // missing position is left out and not set to undefined, so the default under it can stay. A
  // nested value wins over a flat one of the same name.
  const { timePeriods, ...flat } = time;
  const nested = recordOf(timePeriods);
  const lifted = ['isShow', 'position', 'type'].filter((key) => nested[key] !== undefined);
  return { ...flat, ...Object.fromEntries(lifted.map((key) => [`timePeriods__${key}`, nested[key]])) };
}

/** The defaults under what is saved, from the older place to the newer one. Fixed texts are those that were saved. */
export function buildDataTimeRenderConfig(chartConfig: PlainRecord, tokens?: ThemeTokens): ClockSettings {
  const defaults = getDefaultOption(tokens);
  const extensions = recordOf(chartConfig.extensions);
  // Later blocks win over earlier ones. What is no record, such as a missing block or the text
  // 'none', is passed over, and the defaults remain.
  const over = <Block>(base: Block, ...blocks: unknown[]): Block => blocks.filter(isRecord).reduce(mergeRecords, base);
  return {
    chartBasic: over(defaults.chartBasic, extensions.chartStyle, chartConfig.chartBasic),
    fixedTime: recordOf(extensions.fixedTime),
    date: over(defaults.date, extensions.date, chartConfig.date),
    week: over(defaults.week, extensions.week, chartConfig.week),
    time: over(defaults.time, flattenTimePeriods(extensions.time), flattenTimePeriods(chartConfig.time)),
  };
}
