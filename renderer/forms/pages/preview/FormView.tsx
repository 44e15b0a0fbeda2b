import { Empty, Skeleton } from 'antd';
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FormSchema } from '../../../contracts/form';
import type { Id, Json } from '../../../contracts/widget';
import { RESERVED_QUERY_PARAM_NAMES } from '../../../kernel/formParameters';
import { checkDuplicateAPI, readFormAPI } from '../../../services/form';
import { selectUserProfile } from '../../../shell/core/auth';
import { getShareUID } from '../../../shell/core/shareIdentity';
import { useAppStore } from '../../../shell/core/store';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useWindowTitle } from '../../../shell/ui/hooks/useWindowTitle';
import { SharedDataProvider } from '../../../shell/ui/organisation/SharedDataProvider';
import type { ViewerProps } from '../../../shell/ui/viewers';
import { toStoredValue } from '../../data/import/storedValue';
import { readSchema } from '../../data/linkedForm';
import { fieldsOf } from '../../data/model/fields';
import { useNames } from '../../data/table/useNames';
import { AdaptiveFormRender } from '../../mobile';
import { useFormInstance } from '../../render/formInstance';
import { writePath } from '../../render/schema/paths';
import './preview.css';

const read = (id: Id) => {
  const share_uid = getShareUID();
  return readFormAPI(id, share_uid ? { share_uid } : undefined);
};

interface FormViewProps extends ViewerProps {
  /** Whether it is all that its window shows. */
  isPage?: boolean;
}

/** A form ready to be filled in, with what an address says of its fields. Nothing is saved. */
export default function FormView({ id, query, isPage }: FormViewProps) {
  const { t } = useTranslation(['pages/formRecords', 'common']);
  const { value, hasFailed, reload } = useLoaded(id, read);
  const schema = useMemo(() => readSchema(value?.config), [value]);
  useWindowTitle(isPage ? value?.name : undefined);
  if (hasFailed) return <LoadFailed title={t('preview.failed')} onRetry={reload} />;
  if (!value) return <Skeleton active className="yqt-form-view" />;
  if (!schema || !Object.keys(schema.properties ?? {}).length) return <Empty description={t('preview.empty')} />;
  return (
    <SharedDataProvider>
      <FilledForm id={id} schema={schema} name={value.name} query={query} />
    </SharedDataProvider>
  );
}

interface FilledFormProps extends Pick<ViewerProps, 'id' | 'query'> {
  schema: FormSchema;
  name: string;
}

function FilledForm({ id, schema, name, query = {} }: FilledFormProps) {
  const names = useNames();
  const userProfile = useAppStore(selectUserProfile);
  const form = useFormInstance();
  useState(() => form.setValues(valuesFrom(schema, query, names), { isNew: true }));
  const globalProps = useMemo(
    () => ({ userProfile, checkDuplicateAPI, form_id: id, share_uid: getShareUID() || undefined }),
    [userProfile, id],
  );
  const toolbar = { printConfig: { title: schema.title ? String(schema.title) : name } };
  return (
    <main className="yqt-form-view">
      <h1>{name}</h1>
      <AdaptiveFormRender {...{ form, schema, globalProps, toolbar }} locale={names.locale} />
    </main>
  );
}

/** Parameters are texts: they become what somebody would have chosen or typed. */
function valuesFrom(
  schema: FormSchema,
  query: Readonly<Record<string, string>>,
  names: ReturnType<typeof useNames>,
): Json {
  return fieldsOf(schema).reduce<Json>((values, field) => {
    const text = RESERVED_QUERY_PARAM_NAMES.has(field.path) ? undefined : query[field.path];
    if (text === undefined || field.subTable !== undefined) return values;
    const stored = toStoredValue(field, text, names);
    // People and departments may still be on their way: an id is one without their names.
    if (stored.problem && !/picker/i.test(field.widget)) return values;
    return writePath(values, field.inner, stored.problem ? text : stored.value);
  }, {});
}
