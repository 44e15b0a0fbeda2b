import { Button } from 'antd';
import { useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useParams } from 'react-router';
import type { Id } from '../../../contracts/widget';
import { getForm, type SavedForm } from '../../../services/form';
import { LoadingPage } from '../../../shell/core/pages/LoadingPage';
import { ResultPage } from '../../../shell/core/pages/ResultPage';
import { useCurrentLanguage } from '../../../shell/core/translations';
import type { FormLocale } from '../../render/registry';
import { unwrapFormSchema } from '../../settings/proposals';
import { emptyFormSchema } from '../../settings/records';
import { BuilderProvider } from '../BuilderProvider';
import { FormDesigner } from './FormDesigner';

/** The designer of one form, in a window of its own. */
export default function FormDesignerPage() {
  const { id = '' } = useParams();
  return <LoadedForm key={id} id={id} />;
}

function LoadedForm({ id }: { id: Id }) {
  const { t } = useTranslation('common');
  const locale = useCurrentLanguage().schemaLocale as FormLocale;
  const [form, setForm] = useState<SavedForm>();
  const [failure, setFailure] = useState<number>();
  const [attempt, setAttempt] = useState(0);
  useEffect(() => {
    let isCurrent = true;
    setFailure(undefined);
    getForm(id, { skipErrorMessage: true }).then(
      (read) => isCurrent && setForm(read),
      (error) => isCurrent && setFailure(error?.response?.status ?? error?.status ?? 500),
    );
    return () => {
      isCurrent = false;
    };
  }, [id, attempt]);
  // A new form has no fields yet.
  const schema = useMemo(() => form && (unwrapFormSchema(form.config) ?? emptyFormSchema()), [form]);
  if (failure !== undefined) {
    const retry = (
      <Button type="primary" onClick={() => setAttempt(attempt + 1)}>
        {t('chongshi')}
      </Button>
    );
    return <ResultPage status={failure} extra={retry} />;
  }
  if (!form || !schema) return <LoadingPage />;
  return (
    <BuilderProvider schema={schema} locale={locale} formId={form.id}>
      <FormDesigner form={form} />
    </BuilderProvider>
  );
}
