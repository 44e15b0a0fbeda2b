/*
 * Renders the form for a filter control's looks and behaviour, and reports each change as a whole
 * new editor through onChange. The form keeps no draft of its own, except for the raw text of
 * custom values. Which rows appear follows from the presentation, the value source and the default
 * mode, so one change can bring in or remove others. Changes of presentation or selection mode
 * pass through withPresentation; the rest are merged in as plain patches.
 */
import { Input, Segmented, Select, Switch } from 'antd';
import { type ReactNode, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { NumberInput } from '../../../../../shell/ui/form/NumberInput';
import type { SourceField } from '../../../filters/binding';
import {
  type FilterEditor,
  presentationOptions,
  readCustomOptions,
  withPresentation,
  writeCustomOptions,
} from '../../../filters/editor';
import { hasModes, isChoice, type Presentation } from '../../../filters/types';

interface FilterSettingsProps {
  field: SourceField | undefined;
  editor: FilterEditor;
  /**
   * Receives the complete editor, not a patch, so the caller can put it in place of the old one.
   */
  onChange(editor: FilterEditor): void;
}

/** The values with which a control can begin, by its looks. */
export const defaultModesOf = ({ presentation }: Pick<FilterEditor, 'presentation'>): FilterEditor['defaultMode'][] => {
  if (isChoice(presentation)) return ['none', 'first'];
  return presentation === 'input' || presentation === 'numberRange' ? ['none', 'static'] : ['none'];
};

/**
 * Each entry is both the stored matchMode and the last part of its translation key, so a new one
 * needs a text under matchModes as well.
 */
const MATCHES = ['obscure', 'accurate', 'start', 'end', 'noObscure', 'noAccurate'] as const;

/** How a control looks and behaves. */
export function FilterSettings({ field, editor, onChange }: FilterSettingsProps) {
  const { t } = useTranslation('pages/adHocDashboard');
  const { presentation, selectionMode, controlType, valueSource, defaultMode } = editor;
  // The patch is laid over the editor of this render. Two calls within one event would both start
  // from the same editor and the later would undo the earlier, so fields that change together
  // belong in one patch.
  const change = (patch: Partial<FilterEditor>) => onChange({ ...editor, ...patch });
  const modes = defaultModesOf(editor);
  // A stored mode that the presentation does not offer is shown as 'none' but not written back.
  // With 'first' stored and the presentation 'input', the modes are 'none' and 'static', so the
  // row shows 'none' and the field for a fixed value stays hidden.
  const mode = modes.includes(defaultMode) ? defaultMode : 'none';
  const isList = isChoice(presentation);
  return (
    <div className="yqt-adhoc-filter-settings">
      <Row label={t('presentation')}>
        <Select<Presentation>
          value={presentation}
          options={presentationOptions(field, controlType)}
          onChange={(next) => onChange(withPresentation(editor, next))}
        />
      </Row>
      {hasModes(presentation) && (
        <Row label={t('selectionMode')}>
          <Segmented
            value={selectionMode}
            options={(['single', 'multiple'] as const).map((value) => ({ value, label: t(`modes.${value}`) }))}
            onChange={(next) =>
              onChange(withPresentation({ ...editor, selectionMode: next as 'single' }, presentation))
            }
          />
        </Row>
      )}
      {isList && (
        <Row label={t('valueSource')}>
          <Segmented
            value={valueSource}
            options={(['dataset', 'custom'] as const).map((value) => ({ value, label: t(`valueSources.${value}`) }))}
            onChange={(next) => change({ valueSource: next as 'custom' })}
          />
        </Row>
      )}
      {isList && valueSource === 'custom' && (
        <CustomValues editor={editor} onChange={(customOptions) => change({ customOptions })} />
      )}
      {isList && (
        <Row label={t('sort')}>
          <Select
            value={editor.sort}
            options={[0, 1, 2].map((value) => ({ value, label: t(`sorts.${value}`) }))}
            onChange={(sort) => change({ sort })}
          />
        </Row>
      )}
      {modes.length > 1 && (
        <Row label={t('defaultValue')}>
          <Select
            value={mode}
            options={modes.map((value) => ({ value, label: t(`defaultModes.${value}`) }))}
            onChange={(next) => change({ defaultMode: next })}
          />
        </Row>
      )}
      {presentation === 'input' && mode === 'static' && (
        <Row label={t('defaultModes.static')}>
          <Input value={editor.defaultValue} onChange={({ target }) => change({ defaultValue: target.value })} />
        </Row>
      )}
      {presentation === 'numberRange' && mode === 'static' && (
        <>
          <Row label={t('least')}>
            <NumberInput value={editor.min} onChange={(min) => change({ min: min ?? 0 })} />
          </Row>
          <Row label={t('most')}>
            <NumberInput value={editor.max} onChange={(max) => change({ max: max ?? 0 })} />
          </Row>
        </>
      )}
      {presentation === 'input' && (
        <>
          <Row label={t('matchMode')}>
            <Select
              value={editor.matchMode}
              options={MATCHES.map((value) => ({ value, label: t(`matchModes.${value}`) }))}
              onChange={(matchMode) => change({ matchMode })}
            />
          </Row>
          <Row label={t('placeholder')}>
            <Input value={editor.placeholder} onChange={({ target }) => change({ placeholder: target.value })} />
          </Row>
        </>
      )}
      <Row label={t('required')}>
        <Switch checked={editor.required} onChange={(required) => change({ required })} />
      </Row>
      <Row label={t('whenEmpty')}>
        <Select
          value={editor.filterEmpty}
          options={['stop', 'empty'].map((value) => ({ value, label: t(`emptyValues.${value}`) }))}
          onChange={(filterEmpty) => change({ filterEmpty })}
        />
      </Row>
    </div>
  );
}

/**
 * The label wraps its control, which ties the caption to it without an id. Put one control in each
 * row, since a label serves a single control.
 */
const Row = ({ label, children }: { label: string; children: ReactNode }) => (
  // biome-ignore lint/a11y/noLabelWithoutControl: its control is in it
  <label>
    <span>{label}</span>
    {children}
  </label>
);

/** What is typed stays as it is while it is typed. */
function CustomValues({
  editor,
  onChange,
}: {
  editor: FilterEditor;
  onChange(options: FilterEditor['customOptions']): void;
}) {
  const { t } = useTranslation('pages/adHocDashboard');
  // The text is made from the options on mounting only; later changes of editor.customOptions do
  // not reach it. Switching the source to 'dataset' unmounts this field, so switching back writes
  // the text anew from the stored options.
  const [text, setText] = useState(() => writeCustomOptions(editor.customOptions));
  return (
    <Input.TextArea
      rows={5}
      aria-label={t('customValues')}
      placeholder={t('customValuesHint')}
      value={text}
      onChange={({ target }) => {
        setText(target.value);
        // The parsed options go up at each keystroke while the raw text stays in state. Were the
        // text rebuilt from the parsed options, a half-typed line could change under the cursor.
        onChange(readCustomOptions(target.value));
      }}
    />
  );
}
