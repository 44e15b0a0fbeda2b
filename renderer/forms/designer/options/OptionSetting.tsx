/*
 * Lets an author choose where a field's options come from and edit them. `OptionSetting` reads the
 * source from `props.optionSourceConfig` and shows the matching editor: `OwnOptions` for options
 * kept in the field, or one of the two source pickers. Nothing is held here but whether the batch
 * dialog is open; every edit goes out as a patch through `onPatch`, and the rows are built anew
 * from the `field` that comes back.
 */
import { DeleteOutlined, PlusOutlined, UnorderedListOutlined } from '@ant-design/icons';
import { Button, Input, Segmented } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FormField } from '../../../contracts/form';
import { isRecord, type PlainRecord, recordOf } from '../../../kernel/records';
import { optionsOf } from '../../render/schema/options';
import { settingPatch } from '../settings/fieldSettings';
import { BatchOptionEditor } from './BatchOptionEditor';
import { FormSource, SheetSource } from './OptionSources';
import { type Option, optionsPatch, withPresentSettings } from './options';

interface OptionSettingProps {
  field: FormField;
  /**
   * `isTyping` is true for changes by keystroke in a row, and left out or false for adding,
   * removing, batch edits and changes of the source.
   */
  onPatch(patch: PlainRecord, isTyping?: boolean): void;
}

const SOURCES = ['own', 'form', 'datasheet'] as const;
type SourceType = (typeof SOURCES)[number];

/** Where the choices of a field come from. */
export function OptionSetting({ field, onPatch }: OptionSettingProps) {
  const { t } = useTranslation('pages/formDesigner');
  const stored = isRecord(field.props) ? field.props.optionSourceConfig : undefined;
  const source = recordOf(stored);
  // A missing or unknown source type counts as `own`, the state of a field without a source
  // config.
  const sourceType = SOURCES.find((one) => one === source.sourceType) ?? 'own';
  // `undefined` is passed when the author goes back to `own`. Changes within a source must bring
  // the whole config, which is why the callers spread `source` first; that also keeps the settings
  // of one source while the other is chosen.
  const change = (next: PlainRecord | undefined) => onPatch(settingPatch(field, 'props.optionSourceConfig', next));
  return (
    <div className="sb-options">
      <Segmented<SourceType>
        block
        size="small"
        value={sourceType}
        options={SOURCES.map((value) => ({ value, label: t(`source.${value}`) }))}
        onChange={(next) => change(next === 'own' ? undefined : { ...source, sourceType: next })}
      />
      {sourceType === 'own' && <OwnOptions field={field} onPatch={onPatch} />}
      {sourceType === 'form' && <FormSource source={source} onChange={(next) => change({ ...source, ...next })} />}
      {sourceType === 'datasheet' && (
        <SheetSource source={source} onChange={(next) => change({ ...source, ...next })} />
      )}
    </div>
  );
}

/** Longer lists are edited as a text. */
const MOST_ROWS = 50;

/**
 * Rows for the first `MOST_ROWS` options, with buttons to add one or open the batch editor. The
 * rows are cut from the start of the list, so the place of a row is also its index in `options`,
 * which the edits below rely on.
 */
function OwnOptions({ field, onPatch }: OptionSettingProps) {
  const { t } = useTranslation('pages/formDesigner');
  const [isBatchOpen, setBatchOpen] = useState(false);
  // An option without a label shows its value as one, and further settings such as `disabled` are
  // carried along, so that writing the list back doesn't drop them.
  const options: Option[] = optionsOf(field).map((option) => ({
    ...option,
    label: String(option.label ?? option.value),
    value: option.value,
  }));
  // All edits pass here with the full list. `optionsPatch` decides where it is stored: in `enum`
  // and `enumNames` if the options have only labels and values, else in `props.options`.
  const write = (next: Option[], isTyping = false) => onPatch(optionsPatch(field, next), isTyping);
  function add() {
    const taken = new Set(options.map(({ label }) => label));
    // Counting starts behind the present length: with three options the first try is 4, and 5 if a
    // label with 4 is taken. The loop ends only because the translated text contains the number.
    let number = options.length + 1;
    while (taken.has(t('setting.newOption', { number }))) number += 1;
    const label = t('setting.newOption', { number });
    write([...options, { label, value: label }]);
  }
  return (
    <>
      {options.slice(0, MOST_ROWS).map((option, place) => (
        <div key={place} className="sb-option">
          <Input
            aria-label={t('setting.optionLabel')}
            value={option.label}
            onChange={({ target: { value: label } }) => {
              // Until it gets one of its own, the label is the value too.
              const value = option.value === option.label ? label : option.value;
              // With `{label: "A", value: "A"}`, typing `AB` changes both; with `{label: "A",
              // value: 1}` the 1 stays. `with` returns a copy, so the present list isn't touched.
              write(options.with(place, { ...option, label, value }), true);
            }}
          />
          <Input
            aria-label={t('setting.optionValue')}
            title={t('setting.optionValue')}
            value={String(option.value)}
            onChange={({ target }) => {
              // The input yields text, but a number should stay one: over a stored 1, `12` is
              // written as the number 12, while `12a` is written as text. A value that is text
              // already stays text, even if it consists of digits.
              const isNumber = typeof option.value === 'number' && /^-?\d+(\.\d+)?$/.test(target.value);
              write(options.with(place, { ...option, value: isNumber ? Number(target.value) : target.value }), true);
            }}
          />
          <Button
            type="text"
            icon={<DeleteOutlined />}
            aria-label={t('setting.removeOption')}
            onClick={() => write(options.toSpliced(place, 1))}
          />
        </div>
      ))}
      {options.length > MOST_ROWS && <p>{t('setting.moreOptions', { count: options.length - MOST_ROWS })}</p>}
      <div className="sb-option-actions">
        <Button type="link" size="small" icon={<PlusOutlined />} onClick={add}>
          {t('setting.addOption')}
        </Button>
        <Button type="link" size="small" icon={<UnorderedListOutlined />} onClick={() => setBatchOpen(true)}>
          {t('setting.batch_title')}
        </Button>
      </div>
      <BatchOptionEditor
        open={isBatchOpen}
        options={options}
        onClose={() => setBatchOpen(false)}
        onApply={(next) => write(withPresentSettings(next, options))}
      />
    </>
  );
}
