/*
 * Offers a dialog with one field as a hook: ask stores a title with its save function and opens
 * the dialog, and confirming hands the name to the question stored last. The caller has to render
 * dialog, or ask shows nothing.
 */
import { useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useBasicModal } from '../../shell/ui/dialog/useBasicModal';
import type { SettingsField } from '../../shell/ui/form/DynamicTabModal';
import { FormModal } from '../../shell/ui/form/FormModal';

interface Answer {
  name: string;
}

interface Question {
  title: string;
  save(name: string): Promise<unknown>;
}

/** Asks for the name of something new. */
export function useNameDialog() {
  const { t } = useTranslation('pages/deptManagement');
  const [question, setQuestion] = useState<Question>();
  // Returns the promise of save, so its outcome reaches the modal. The whitespace rule below
  // refuses blank names, so trimming leaves at least one character.
  const { modalProps, show } = useBasicModal({ onOk: ({ name }: Answer) => question?.save(name.trim()) });
  const fields = useMemo(
    (): SettingsField<Answer>[] => [
      {
        name: 'name',
        label: t('name'),
        rules: [{ required: true, whitespace: true, message: t('nameRequired') }],
        extraProps: { maxLength: 50 },
      },
    ],
    [t],
  );
  return {
    ask(next: Question) {
      setQuestion(next);
      show();
    },
    dialog: <FormModal<Answer> title={question?.title} width={420} fields={fields} {...modalProps} />,
  };
}
