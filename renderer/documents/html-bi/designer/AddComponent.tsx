/*
 * Collects the id, kind, type, source and fields of a new component in a dialog and adds it to the
 * page. All entries live in one form object, which `SourceFields` shares and changes by parts. On
 * confirmation `addComponent` makes either a changed document or a refusal from it, and the
 * document is then committed through the edited page. Only after a successful commit is the form
 * emptied, the dialog closed and the new id handed on, in that order.
 */
import { Alert, Form, Input, Radio, Select } from 'antd';
import isEqual from 'lodash/isEqual';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { useLeftDesign } from '../../../shell/ui/saving/useLeftDesign';
import { displayText } from '../../../widgets/base/texts';
import type { HtmlBiComponent } from '../types';
import { addComponent, emptyForm, type NewComponentForm } from './addComponent';
import { viewChoices } from './choices';
import { SourceFields } from './SourceFields';
import type { EditedPage } from './useEditedPage';
import { useSources } from './useSources';

interface AddComponentProps {
  open: boolean;
  page: EditedPage;
  /** One was begun when the last login ended. */
  onLeft(): void;
  onClose(): void;
  /** The new component. */
  onAdded(id: string): void;
}

const FIRST_TYPE = { chart: 'Bar', value: 'text', filter: 'Select' } as const;
/**
 * Both the first state of the form and the measure for whether anything was entered: a form equal
 * to it is not kept as left work.
 */
const NEW: NewComponentForm = { ...emptyForm, type: FIRST_TYPE.chart };

/** Another component, at the end of the page. What was entered stays until it could be saved. */
export function AddComponent({ open, page, onLeft, onClose, onAdded }: AddComponentProps) {
  const { t } = useTranslation('pages/htmlBi');
  // The callback reads `form`, which is declared below, so it may run only once that declaration
  // has been passed.
  const left: { work: NewComponentForm } | undefined = useLeftDesign<NewComponentForm>(
    `new component of live page ${page.id}`,
    undefined,
    () => open && !isEqual(form, NEW) && { work: form, from: undefined },
  );
  // Left work is taken as the first state only; a later value of `left` would not replace what is
  // in the form.
  const [form, setForm] = useState(left?.work ?? NEW);
  useEffect(() => {
    if (left) onLeft();
  }, [left]);
  const [refusal, setRefusal] = useState('');
  // The source chosen here may not be used by any component of the page yet, so it is named
  // besides the document.
  const sources = useSources(page.document, [form.source]);
  const change = (next: Partial<NewComponentForm>) => setForm((known) => ({ ...known, ...next }));

  // Answers true only when the component is in the page. A refusal or a failed commit answers
  // false and leaves the form untouched.
  const add = async () => {
    const added = addComponent(page.document, form, sources.get(form.source)?.fields ?? []);
    // Also clears the message of an earlier attempt when this one is accepted.
    setRefusal('refusal' in added ? displayText(added.refusal) : '');
    if ('refusal' in added) return false;
    if (!(await page.commitDocument(added.document, t('added', { id: added.id })))) return false;
    setForm(NEW);
    onClose();
    onAdded(added.id);
    return true;
  };
  return (
    <BasicModal open={open} title={t('add')} onOk={add} onCancel={onClose} width={520}>
      <Form layout="vertical">
        {refusal && <Alert type="error" showIcon title={refusal} className="yqt-html-bi-refusal" />}
        <Form.Item label={t('id')} extra={t('idHint')}>
          <Input
            aria-label={t('id')}
            value={form.id}
            maxLength={64}
            onChange={({ target }) => change({ id: target.value })}
          />
        </Form.Item>
        <Form.Item label={t('kind')}>
          <Radio.Group
            optionType="button"
            value={form.kind}
            options={(['chart', 'value', 'filter'] as const).map((one) => ({ value: one, label: t(`kinds.${one}`) }))}
            onChange={({ target }) => {
              const kind = target.value as HtmlBiComponent['kind'];
              // The type has to follow the kind, since the field for it is shown for charts alone:
              // going from a chart to a value turns `Bar` into `text`.
              change({ kind, type: FIRST_TYPE[kind] });
            }}
          />
        </Form.Item>
        {form.kind === 'chart' && (
          <Form.Item label={t('type')}>
            <Select
              aria-label={t('type')}
              showSearch={{ optionFilterProp: 'label' }}
              value={form.type}
              options={viewChoices(form.kind, t)}
              onChange={(type) => change({ type })}
            />
          </Form.Item>
        )}
        <SourceFields kind={form.kind} value={form} sources={sources} onChange={change} />
      </Form>
    </BasicModal>
  );
}
