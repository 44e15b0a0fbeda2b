/** Saving a form, and what has to be right or meant before that. */
import { isEqual } from 'lodash';
import { useEffect, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FormSchema } from '../../../contracts/form';
import type { Id } from '../../../contracts/widget';
import { getForm, getFormDataAPI, type SavedForm, updateForm } from '../../../services/form';
import { feedback } from '../../../shell/core/feedback';
import { listText } from '../../../shell/core/translations';
import { showConfirm } from '../../../shell/ui/dialog/showConfirm';
import { useUnsavedChanges } from '../../../shell/ui/hooks/useUnsavedChanges';
import { useLostAnswer } from '../../../shell/ui/saving/lostAnswers';
import { saveChanges } from '../../../shell/ui/saving/saveChanges';
import { useLeftDesign } from '../../../shell/ui/saving/useLeftDesign';
import { useSaveQueue } from '../../../shell/ui/saving/useSaveQueue';
import { readSchema } from '../../data/linkedForm';
import { tellFormDesigned } from '../../designed';
import { getFormExtensions } from '../../settings/records';
import { unfinishedValidation } from '../../settings/rules';
import { brokenRules, movedFields, validateSchemaFields } from '../check';
import { joinForms } from '../join';
import { useBuilderContext, useBuilderStore } from '../store';
import { useDesignerText } from '../texts';

interface Views {
  /** Where fields are edited, and where validation rules are. */
  showFields(): void;
  showValidation(): void;
}

/** `save` stores the form that is being designed, `keep` any other version of it. */
export function useSaving(form: SavedForm, show: Views) {
  const { t } = useTranslation('pages/formDesigner');
  const text = useDesignerText();
  const store = useBuilderContext();
  const [saved, setSaved] = useState(() => store.getState().schema);
  const place = `form ${form.id}`;
  const isUnsure = useLostAnswer(place);
  useUnsavedChanges(useBuilderStore(({ schema }) => schema !== saved && !isEqual(schema, saved)) || isUnsure);

  const left: ReturnType<typeof useLeftDesign<FormSchema>> = useLeftDesign<FormSchema>(place, form.config, () => {
    const { schema } = store.getState();
    return !isEqual(schema, saved) && { work: schema, from: known.current };
  });
  /** What the server had when this window last read or wrote the form; it may be open in another one, too. */
  const known = useRef(left?.isOutdated ? (left.before as SavedForm['config'] | undefined) : form.config);
  useEffect(() => {
    if (left) store.getState().replaceSchema(left.work);
  }, [left, store]);
  /** Gives false when a colleague's work shall stay. */
  const keep = async (config: FormSchema): Promise<boolean> => {
    let shown = config;
    const stored = await saveChanges<Partial<Pick<SavedForm, 'config'>>, SavedForm>({
      record: place,
      known: { config: known.current },
      value: { config },
      read: () => getForm(form.id),
      partsOf: (latest) => ({ config: latest.config }),
      write: (params) => updateForm({ id: form.id, params }),
      isSame: isSameDesign,
      join: {
        config(...versions) {
          const [before, own, theirs] = versions.map(readSchema);
          return before && own && theirs ? joinForms(before, own, theirs) : { value: versions[1], clashes: [''] };
        },
      },
      takeIn: {
        config(latest) {
          const schema = readSchema(latest);
          // Where the author has gone on with the same since, the next save asks.
          if (!schema || joinForms(config, store.getState().schema, schema).clashes.length > 0) return false;
          store.getState().takeIn((state) => joinForms(config, state, schema).value);
          shown = schema;
          return true;
        },
      },
    });
    if (!stored) return false;
    known.current = stored.config;
    setSaved(shown);
    tellFormDesigned();
    feedback?.message.success(t('common:baocunchenggong'));
    return true;
  };

  const [isSaving, save] = useSaveQueue(async () => {
    const { schema, history, askFor } = store.getState();
    const [failure] = validateSchemaFields(schema);
    if (failure) {
      const [error] = failure.errors;
      show.showFields();
      askFor(failure.path, error?.settingName ?? '');
      feedback?.message.error(text(`check.${error?.key}`, error?.message));
      return false;
    }
    const unfinished = unfinishedValidation(schema, saved);
    if (unfinished) {
      show.showValidation();
      feedback?.message.warning(t(unfinished));
      return false;
    }
    const broken = brokenRules(saved, history.past, schema);
    if (broken.length && !(await isMeant('broken', broken))) return false;
    const moved = movedFields(saved, schema);
    if (moved.length && (await hasRecords(form.id)) && !(await isMeant('moved', moved))) return false;
    return keep(schema).catch(() => {}); // the shared client has told why
  });

  /** Asks before a save that takes something away. */
  const isMeant = (loss: 'moved' | 'broken', fields: string[]) =>
    new Promise<boolean>((decide) => {
      showConfirm({
        title: t(`${loss}.title`),
        content: t(`${loss}.content`, { fields: listText(fields) }),
        okText: t(`${loss}.save`),
        onOk: () => decide(true),
        onCancel: () => decide(false),
      });
    });

  return { saved, isSaving, save, keep };
}

/** Whether two saved schemas are the same to an author; the server keeps more in them, such as conversations. */
function isSameDesign(one: unknown, other: unknown): boolean {
  const partsOf = (config: unknown) => {
    const schema = readSchema(config);
    const layout = [schema?.displayType, schema?.labelWidth, schema?.column];
    return [schema?.properties ?? {}, layout, getFormExtensions(schema)];
  };
  return isEqual(partsOf(one), partsOf(other));
}

/** Who can't read the records is asked as well. */
const hasRecords = (form: Id): Promise<boolean> =>
  getFormDataAPI(form, { p: 1, count: 1 }, { skipErrorMessage: true }).then(
    ({ count }) => count > 0,
    () => true,
  );
