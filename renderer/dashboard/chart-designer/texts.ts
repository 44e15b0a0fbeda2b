import en from '../../locales/en/chartcontrol.json';
import zh from '../../locales/zh/chartcontrol.json';
import { createTranslations } from '../../platform/translations';

const texts = createTranslations('chartcontrol', { zh, en });

export type TextKey = keyof typeof zh;

/** A text of the chart designer, whose keys are the pinyin of the Chinese one. */
export const t: (key: TextKey, values?: Record<string, unknown>) => string = texts.t;
