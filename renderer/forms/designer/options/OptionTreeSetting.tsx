/*
 * Edits nested options as JSON in a dialog. The button prints the present options into `text`, the
 * editor changes that text, and `apply` parses and checks it before it is sent as a patch of
 * `props.options`.
 */
import { Button } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { FormField } from '../../../contracts/form';
import { isRecord, type PlainRecord } from '../../../kernel/records';
import { feedback } from '../../../shell/core/feedback';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { LazyCodeEditor } from '../LazyCodeEditor';
import { settingPatch } from '../settings/fieldSettings';

interface OptionTreeSettingProps {
  field: FormField;
  onPatch(patch: PlainRecord): void;
}

/**
 * Goes through all levels: each option needs `label` and `value`, and `children`, if given, must
 * be such a list again. An empty list passes; `children: null` doesn't.
 */
const isOptionTree = (options: unknown): boolean =>
  Array.isArray(options) &&
  options.every(
    (option) =>
      isRecord(option) &&
      'label' in option &&
      'value' in option &&
      (option.children === undefined || isOptionTree(option.children)),
  );

/** Options with levels, as JSON. */
export function OptionTreeSetting({ field, onPatch }: OptionTreeSettingProps) {
  const { t } = useTranslation('pages/formDesigner');
  // Also tells whether the dialog is open: `undefined` means closed, while an emptied editor is
  // still open.
  const [text, setText] = useState<string>();
  const options = (isRecord(field.props) && field.props.options) || [];
  function apply() {
    let tree: unknown;
    try {
      // An emptied editor stands for no options.
      tree = JSON.parse(text || '[]');
    } catch {
      return void feedback?.message.error(t('setting.batch_json_parse_error'));
    }
    // After either error the dialog stays open with the text, so nothing typed is lost.
    if (!isOptionTree(tree)) return void feedback?.message.error(t('setting.batch_json_invalid'));
    onPatch(settingPatch(field, 'props.options', tree));
    setText(undefined);
  }
  return (
    <>
      <Button block onClick={() => setText(JSON.stringify(options, null, 2))}>
        {t('setting.editTree')}
      </Button>
      <BasicModal
        open={text !== undefined}
        title={t('setting.editTree')}
        width={640}
        onOk={apply}
        onCancel={() => setText(undefined)}
      >
        <p>{t('setting.treeHint')}</p>
        <LazyCodeEditor language="json" height={360} value={text} onChange={setText} />
      </BasicModal>
    </>
  );
}
