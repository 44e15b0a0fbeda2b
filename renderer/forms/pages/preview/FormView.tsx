/*
 * Shows a form by its id, in a way that depends on where it is opened. With an entry it is a table
 * of records, whose refresh is handed out through the ref. Without one the saved form is loaded,
 * its schema is read and a form is drawn with the values from the address. If there is a share id,
 * that form is wrapped so that it can be sent and is followed by thanks; the presence of onSent is
 * what switches sending on in the shared part.
 */
import { Button, Empty, Skeleton } from 'antd';
import { useImperativeHandle, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FormSchema } from '../../../contracts/form';
import type { Id, Json } from '../../../contracts/widget';
import { RESERVED_QUERY_PARAM_NAMES } from '../../../kernel/formParameters';
import { checkDuplicateAPI, readFormAPI } from '../../../services/form';
import { selectUserProfile } from '../../../shell/core/auth';
import { ResultPage } from '../../../shell/core/pages/ResultPage';
import { getShareUID } from '../../../shell/core/shareIdentity';
import { useAppStore } from '../../../shell/core/store';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { useWindowTitle } from '../../../shell/ui/hooks/useWindowTitle';
import { SharedDataProvider } from '../../../shell/ui/organisation/SharedDataProvider';
import { HeldFields } from '../../../shell/ui/saving/HeldFields';
import type { ViewerProps } from '../../../shell/ui/viewers';
import { readSchema } from '../../data/linkedForm';
import { fieldsOf } from '../../data/model/fields';
import { useRecordSubmit } from '../../data/record/useRecordSubmit';
import type { RecordsTableAiContext } from '../../data/table/aiContext';
import { RenderTable } from '../../data/table/RenderTable';
import { useNames } from '../../data/table/useNames';
import { AdaptiveFormRender } from '../../mobile';
import { useFormInstance } from '../../render/formInstance';
import { writePath } from '../../render/schema/paths';
import { holdsPeople } from '../../render/useDisplayNames';
import { asGiven, toStoredValue } from '../../render/values/storedValue';
import './preview.css';

/**
 * Kept outside the components, so useLoaded gets the same function at each render. The share id is
 * looked up when the call is made, and without one no parameters are passed at all.
 */
const read = (id: Id) => {
  const share_uid = getShareUID();
  return readFormAPI(id, share_uid ? { share_uid } : undefined);
};

interface FormViewProps extends ViewerProps {
  /** Whether it is all that its window shows. */
  isPage?: boolean;
}

/** Through the portal its records; behind a public link one that is sent; else a form to try, which saves nothing. */
export default function FormView({ entry, ...props }: FormViewProps) {
  // Compared with undefined and not by truth, so an entry of 0 would still open the records.
  return entry === undefined ? <EmptyForm {...props} /> : <EntryRecords {...props} entry={entry} />;
}

/** The records of a published form, with its reader's rights on the entry. */
function EntryRecords({ id, entry, ref }: Pick<ViewerProps, 'id' | 'entry' | 'ref'>) {
  // The handle reads the ref when it is called, so it reaches the context reported last. Before
  // the table has reported one, a refresh does nothing.
  const context = useRef<RecordsTableAiContext>(undefined);
  useImperativeHandle(ref, () => ({ refresh: () => void context.current?.refresh() }));
  return (
    <SharedDataProvider>
      <RenderTable
        form_id={id}
        entry={entry}
        enablePermission
        sortScope="portal"
        onAiContextChange={(next) => {
          context.current = next;
        }}
      />
    </SharedDataProvider>
  );
}

/** A form ready to be filled in, with what an address says of its fields. */
function EmptyForm({ id, query, isPage }: FormViewProps) {
  const { t } = useTranslation(['pages/formRecords', 'common']);
  const { value, hasFailed, reload } = useLoaded(id, read);
  const schema = useMemo(() => readSchema(value?.config), [value]);
  useWindowTitle(isPage ? value?.name : undefined);
  // Asked before the missing value: the other way round a first load that failed would stay a
  // skeleton, with no way to retry.
  if (hasFailed) return <LoadFailed title={t('preview.failed')} onRetry={reload} />;
  if (!value) return <Skeleton active className="yqt-form-view" />;
  // A config that gives no schema and a schema without properties end alike, as neither has a
  // field to fill in.
  if (!schema || !Object.keys(schema.properties ?? {}).length) return <Empty description={t('preview.empty')} />;
  const form = { id, schema, name: value.name, query };
  const filled = getShareUID() === '' ? <FilledForm {...form} /> : <SentForm {...form} />;
  // Nobody asks for all people of the organisation who sees none of them.
  return holdsPeople(schema) ? <SharedDataProvider>{filled}</SharedDataProvider> : filled;
}

interface FilledFormProps extends Pick<ViewerProps, 'id' | 'query'> {
  schema: FormSchema;
  name: string;
}

/** Thanks for each record, and offers another form. */
function SentForm(props: FilledFormProps) {
  const { t } = useTranslation('pages/formRecords');
  const [sent, setSent] = useState(0);
  const [isThanking, setThanking] = useState(false);
  // The filled form is unmounted while the thanks are shown. Another one therefore starts from its
  // initial state, with the values of the address set again and none of the answers just sent.
  if (isThanking) {
    const again = (
      <Button type="primary" onClick={() => setThanking(false)}>
        {t('preview.again')}
      </Button>
    );
    return <ResultPage status="success" title={t('preview.thanks')} subTitle={t('preview.received')} extra={again} />;
  }
  return (
    <FilledForm
      key={sent}
      {...props}
      onSent={() => {
        setSent(sent + 1);
        setThanking(true);
      }}
    />
  );
}

function FilledForm({ id, schema, name, query = {}, onSent }: FilledFormProps & { onSent?(): void }) {
  const { t } = useTranslation('pages/formRecords');
  const names = useNames();
  const userProfile = useAppStore(selectUserProfile);
  const form = useFormInstance();
  const { isSaving, submit, beforeFinish } = useRecordSubmit({ form, formId: id, schema });
  // A submit that doesn't succeed leaves out onSent, so the form stays with its answers. Without
  // onSent the hooks still run, as hooks must, but no button calls send.
  const [busy, send] = useSingleRun(async () => {
    if (await submit()) onSent?.();
  });
  // The initialiser of useState runs at mounting and before the first drawing of the fields. Names
  // that arrive later don't set the values again, which would overwrite what has been typed.
  useState(() => form.setValues(valuesFrom(schema, query, names), { isNew: true }));
  // Keeps its identity until user or id changes, so drawing this component again doesn't give the
  // renderer a new object. An empty share id becomes undefined.
  const globalProps = useMemo(
    () => ({ userProfile, checkDuplicateAPI, form_id: id, share_uid: getShareUID() || undefined }),
    [userProfile, id],
  );
  // A schema without a title is printed under the name of the form.
  const toolbar = { printConfig: { title: schema.title ? String(schema.title) : name } };
  return (
    <main className="yqt-form-view">
      <h1>{name}</h1>
      <HeldFields isHeld={isSaving}>
        <AdaptiveFormRender
          {...{ form, schema, globalProps, toolbar }}
          locale={names.locale}
          beforeFinish={onSent && beforeFinish}
        />
      </HeldFields>
      {onSent && (
        <Button type="primary" size="large" className="yqt-form-send" loading={busy} onClick={() => void send()}>
          {t('preview.send')}
        </Button>
      )}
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
    // A field whose path is a reserved name gets nothing from the address, since that parameter
    // has a meaning of its own. A parameter that is there but empty is a text and goes on.
    const text = RESERVED_QUERY_PARAM_NAMES.has(field.path) ? undefined : query[field.path];
    // One text can't say which row of a sub-table it is meant for, so those fields are left out.
    if (text === undefined || field.subTable !== undefined) return values;
    const stored = toStoredValue(field, text, names);
    // People and departments may still be on their way: an id is one without their names.
    if (stored.problem && !/picker/i.test(field.widget)) return values;
    // Looked up by the full path, written by the inner one. A text that can't be converted is
    // dropped for most widgets, as for a number field that gets 'abc'; if the widget's name
    // contains 'picker' in any case, the text is kept as given.
    return writePath(values, field.inner, stored.problem ? asGiven(field, text) : stored.value);
  }, {});
}
