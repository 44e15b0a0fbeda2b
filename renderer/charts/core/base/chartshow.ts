import en from '../../../locales/en/chartshow.json';
import zh from '../../../locales/zh/chartshow.json';
import { createTranslations } from '../../../platform/translations';

/** The texts of charts and dashboards at run time. */
export const chartshow = createTranslations('chartshow', { zh, en });
