/*
 * Lets a sheet take its rows from a form. The panel loads the list of published forms and the
 * chosen form, whose bindable fields go into the draft through `onLearn`; `check` then tests the
 * parameter definitions against them before a preview. Trial values are held by definition key
 * while the user types and are turned into values by name when they are checked or sent. A stored
 * source becomes a draft through `read` and goes back through `write`, which leaves the trial
 * values out.
 */
import { Select, Spin } from 'antd';
import { useEffect } from 'react';
import { useTranslation } from 'react-i18next';
import type { SheetParam } from '../../../../contracts/data';
import { SHEET } from '../../../../contracts/data';
import type { Id } from '../../../../contracts/widget';
import {
  type BindableField,
  buildFormPreviewPayload,
  deriveBindableFields,
  validateFormParamDefinitions,
  validateRequiredRuntimeValues,
} from '../../../../kernel/formParameters';
import type { TextIn } from '../../../../locales/texts';
import { getForm, getFormMyListAPI } from '../../../../services/form';
import { useLoaded } from '../../../../shell/ui/hooks/useLoaded';
import { FormParameterEditor } from '../FormParameterEditor';
import { runtimeValuesByName, type TrialValues } from '../formParameters';
import { defineSource, type SourcePanelProps } from './kind';
import { RunButton } from './RunButton';

interface FormDraft {
  form?: Id;
  params: SheetParam[];
  /** By the definitions' keys: names change with each letter. */
  trial: TrialValues;
  /** What the chosen form offers, once it has been read. */
  fields?: BindableField[];
}

/**
 * One shared array, so that the parameter editor gets the same reference in each render until a
 * form has been read.
 */
const NO_FIELDS: BindableField[] = [];

async function readForms() {
  const answer = await getFormMyListAPI({ published: true });
  // The answer is either the bare list or an object that holds it in `results`; an object without
  // that list counts as no forms.
  return Array.isArray(answer) ? answer : (answer.results ?? []);
}

function Panel({ draft, onChange, onLearn, preview }: SourcePanelProps<FormDraft>) {
  const { t } = useTranslation('pages/sheetEditor');
  const forms = useLoaded('forms', readForms).value;
  const schema = useLoaded(draft.form, async (id) => {
    const { config, name } = await getForm(id);
    return { id, name, fields: deriveBindableFields(config) };
  });
  const form = schema.value;
  const fields = form?.fields ?? NO_FIELDS;
  // Depends on the loaded form alone, so a new `onLearn` function does not set it off again.
  // Choosing another form clears `fields` in the draft, and this fills them once that form is
  // read, so its parameters are not judged by the fields of the earlier one.
  useEffect(() => {
    if (form) onLearn({ fields: form.fields });
  }, [form]);
  // One that is no longer published still has a name.
  const others = form && !forms?.some(({ id }) => String(id) === String(form.id)) ? [form] : [];
  return (
    <div className="yqt-source">
      <header>
        <Select
          aria-label={t('form')}
          placeholder={t('qingxianxuanzelaiyuanbiaodan')}
          showSearch={{ optionFilterProp: 'label' }}
          options={[...others, ...(forms ?? [])].map(({ id, name }) => ({ value: id as Id, label: name }))}
          value={draft.form}
          onChange={(id) => onChange({ form: id, fields: undefined })}
        />
        <RunButton preview={preview}>{t('previewParams')}</RunButton>
      </header>
      {schema.loading && !schema.value ? (
        <Spin />
      ) : (
        <FormParameterEditor
          definitions={draft.params}
          fields={fields}
          trial={draft.trial}
          onChange={(params) => onChange({ params })}
          onTrialChange={(trial) => onChange({ trial })}
        />
      )}
    </div>
  );
}

export const formSource = defineSource<FormDraft>({
  type: SHEET.form,
  label: 'kinds.form',
  initial: () => ({ params: [], trial: {} }),
  read(source) {
    // A source of another type gives an empty draft: no form and no parameters.
    const { form, params = [] } = source.type === 'form' ? source : {};
    return { form, params, trial: {} };
  },
  write: ({ form = '', params }) => ({
    ...{ type: 'form', form, params: params.map((param) => ({ ...param, name: param.name.trim() })) },
  }),
  missing: ({ form }) => (form === undefined || form === '' ? 'qingxianxuanzelaiyuanbiaodan' : undefined),
  check({ params, fields, trial }, t) {
    const tell = (code: TextIn<'pages/sheetEditor', 'paramProblems'>, details: object) =>
      t(`paramProblems.${code}`, { ...details });
    // The first problem wins. An empty string means that a test found nothing and lets the next
    // one run; after the last it becomes undefined.
    return (
      // Whether the fields exist can be told once the form has been read.
      (fields ? validateFormParamDefinitions(params, fields, tell) : '') ||
      validateRequiredRuntimeValues(params, runtimeValuesByName(params, trial), tell) ||
      undefined
    );
  },
  trialValues: ({ form = '', params, trial }) =>
    buildFormPreviewPayload({
      ...{ formId: form, definitions: params, runtimeValues: runtimeValuesByName(params, trial) },
    }).runtime_params ?? [],
  done: 'canshuyulanchenggong',
  clearsFirst: true,
  // Trims the names just as `write` does, so that ' city ' is 'city' in both places.
  fields: ({ params }) => ({ params: params.map((param) => ({ ...param, name: param.name.trim() })) }),
  Panel,
});
