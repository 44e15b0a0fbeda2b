/*
 * Holds the form logic of a bot editor: it fills the form on opening, tracks whether something was
 * changed, and runs validation, saving and closing in that order. The caller supplies valuesOf and
 * save, and passes the returned drawer and formProps on to its components.
 */
import { Form } from 'antd';
import { useEffect, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { hashOf } from '../../kernel/hash';
import { useSingleRun } from '../../shell/ui/hooks/useSingleRun';
import { useLeftForm } from '../../shell/ui/saving/useLeftForm';
import { isFilledIn } from '../parts/isFilledIn';
import { useTold } from '../parts/useTold';

interface BotEditorOptions<Bot, Values> {
  open: boolean;
  /** Absent for a new one. */
  bot?: Bot;
  valuesOf(bot?: Bot): Values;
  save(values: Values): Promise<unknown>;
  onSaved(): unknown;
  onClose(): void;
}

/** The form of a bot and its drawer: it starts afresh with every opening, and closes once it is saved. */
export function useBotEditor<Bot, Values extends object>(options: BotEditorOptions<Bot, Values>) {
  const { open, bot, valuesOf, onSaved, onClose } = options;
  const { t } = useTranslation('pages/agentChannels');
  const told = useTold();
  const [form] = Form.useForm<Values>();
  const [isChanged, setChanged] = useState(false);
  useEffect(() => {
    if (!open) return;
    // Resetting comes first, because setFieldsValue only merges and would leave values of the last
    // opening in place.
    form.resetFields();
    form.setFieldsValue(valuesOf(bot) as Parameters<typeof form.setFieldsValue>[0]);
    setChanged(false);
  }, [open, bot, form]);
  // The key holds a hash of the bot's content, so a bot that has changed meanwhile gets another
  // key; it is false while closed.
  useLeftForm(form, open && `bot ${hashOf(JSON.stringify(bot) ?? '')}`, { isChanged, onLeft: () => setChanged(true) });

  const [isSaving, onSave] = useSingleRun(async () => {
    if (!(await isFilledIn(form))) return;
    const success = t(bot ? 'messages.updated' : 'messages.created');
    // With true, values of fields that are not shown now are included. If saving fails, the drawer
    // stays open with its changes.
    if (!(await told(() => options.save(form.getFieldsValue(true)), { success }))) return;
    setChanged(false);
    onClose();
    await onSaved();
  });

  return {
    drawer: { open, title: t(bot ? 'editChannel' : 'newChannel'), isChanged, isSaving, onSave, onClose },
    formProps: { form, layout: 'vertical', onValuesChange: () => setChanged(true) } as const,
  };
}
