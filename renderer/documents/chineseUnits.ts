/** What large numbers are counted in, as agents and authors write it. */
export const CHINESE_UNITS: Readonly<Record<string, number>> = { 千: 1e3, 万: 1e4, 百万: 1e6, 亿: 1e8 };
