/*
 * Loads the form named in the route and opens the designer on it. The saved config is first turned
 * into a schema; only when that succeeds is the builder store's provider mounted, with the
 * designer inside. Until then one of three pages stands in: an error with a retry, the loading
 * page, or a notice that the form can't be read.
 */
import { Button } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { useParams } from 'react-router';
import type { FormSchema } from '../../../contracts/form';
import { isRecord } from '../../../kernel/records';
import { getForm } from '../../../services/form';
import { LoadingPage } from '../../../shell/core/pages/LoadingPage';
import { ResultPage } from '../../../shell/core/pages/ResultPage';
import { useCurrentLanguage } from '../../../shell/core/translations';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { readSchema } from '../../data/linkedForm';
import type { FormLocale } from '../../render/registry';
import { emptyFormSchema } from '../../settings/records';
import { BuilderProvider } from '../BuilderProvider';
import { FormDesigner } from './FormDesigner';

/** The designer of one form, in a window of its own. */
export default function FormDesignerPage() {
  const { id = '' } = useParams();
  const { t } = useTranslation(['common', 'pages/formDesigner']);
  const locale = useCurrentLanguage().schemaLocale as FormLocale;
  const { value: form, hasFailed, reload } = useLoaded(id, (one) => getForm(one));
  // Tied to the loaded form, so renders in between hand the same schema object to the provider.
  const schema = useMemo(() => form && openedSchema(form.config), [form]);
  if (hasFailed) {
    const retry = (
      <Button type="primary" onClick={() => void reload()}>
        {t('chongshi')}
      </Button>
    );
    return <ResultPage status="error" title={t('pages/formDesigner:header.notOpened')} subTitle="" extra={retry} />;
  }
  if (!form) return <LoadingPage />;
  // The form has arrived here, so a missing schema means an unreadable config. Loading again isn't
  // offered.
  if (!schema)
    return <ResultPage status="error" title={t('pages/formDesigner:header.unreadable')} subTitle="" showHome={false} />;
  // The id as key gives another form a provider of its own, instead of carrying over the state of
  // the one before.
  return (
    <BuilderProvider key={id} schema={schema} locale={locale} formId={form.id}>
      <FormDesigner form={form} />
    </BuilderProvider>
  );
}

/** A new form has no fields yet. One that can't be read isn't opened as empty: saving that would be the end of it. */
function openedSchema(config: unknown): FormSchema | undefined {
  // Properties that are a record, even an empty one, are opened as they stand.
  const schema = readSchema(config);
  if (isRecord(schema?.properties)) return schema;
  // A schema read as `{}` counts as new, while one with `column` but no `properties` does not. If
  // nothing could be read, only undefined, null or an empty string counts as new.
  const isNew = schema ? Object.keys(schema).length === 0 : config === undefined || config === null || config === '';
  return isNew ? emptyFormSchema() : undefined;
}
