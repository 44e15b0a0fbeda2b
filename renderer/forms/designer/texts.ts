import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { isRecord } from '../../kernel/records';
import { languageOf } from '../render/context';
import { type FormLocale, widgetDefinitions } from '../render/registry';
import { useBuilderStore } from './store';

export type DesignerText = (key: string, fallback?: string) => string;

function entryAt(texts: unknown, key: string): string {
  let entry = texts;
  for (const step of key.split('.')) entry = isRecord(entry) && Object.hasOwn(entry, step) ? entry[step] : undefined;
  return typeof entry === 'string' ? entry : '';
}

const registeredText = (locale: FormLocale, key: string): string =>
  widgetDefinitions()
    .map(({ locale: texts }) => entryAt(texts?.[locale], key))
    .findLast(Boolean) ?? '';

/**
 * Texts whose keys come from widgets, settings and checks: `text('widget.rate', '评分')`. A registered widget brings its
 * own. All other texts of the designer are those of `useTranslation('pages/formDesigner')`.
 */
export function useDesignerText(): DesignerText {
  const locale = useBuilderStore((state) => state.locale);
  const { i18n } = useTranslation('pages/formDesigner');
  return useMemo(() => {
    const own = i18n.getFixedT(languageOf(locale), 'pages/formDesigner');
    return (key, fallback = key) => registeredText(locale, key) || own(key, { defaultValue: fallback });
  }, [i18n, locale]);
}
