/*
 * Shows a dialog with the old password, the new one and its repetition, and sends the change to
 * the server. The input is checked here first, and the dialog is closed through the parent only
 * after the server has accepted the change.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { adminChangePassword } from '../../../services/admin_userManage';
import { failureText } from '../../../shell/core/failures';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import type { SettingsField } from '../../../shell/ui/form/DynamicTabModal';
import { FormModal } from '../../../shell/ui/form/FormModal';

interface AdminChangePasswordProps {
  /** Opens the dialog. */
  trigger: boolean;
  /**
   * Called after a successful change as well as on cancelling; whether the dialog is open is the
   * parent's state.
   */
  closeModal(): void;
  username: string;
}

/**
 * The passwords are optional because a field may be left untouched; `change` checks them before
 * use.
 */
interface Passwords {
  username: string;
  o_password?: string;
  n_password?: string;
  confirmation?: string;
}

/** The built-in account changes its own password. Nothing that was typed outlasts the dialog. */
export function AdminChangePassword({ trigger, closeModal, username }: AdminChangePasswordProps) {
  const { t } = useTranslation('pages/changePassword');
  const message = useMessage();
  const fields = useMemo<SettingsField<Passwords>[]>(() => {
    // The `autoComplete` value tells the browser which password belongs where: it may fill in the
    // stored one for "current-password", but not for "new-password", the default here.
    const password = (name: keyof Passwords, label: string, placeholder: string, autoComplete = 'new-password') => ({
      ...{ name, label, placeholder },
      extraProps: { type: 'password', autoComplete },
    });
    return [
      { name: 'username', label: t('yonghuming'), extraProps: { disabled: true } },
      password('o_password', t('jiumima'), t('qingshurujiumima'), 'current-password'),
      password('n_password', t('xinmima'), t('qingshuruxinmima')),
      password('confirmation', t('querenmima'), t('qingshuruquerenmima')),
    ];
  }, [t]);

  // Gives true only when the password was changed. Missing input is reported before a mismatch; an
  // empty repetition beside a filled new password counts as a mismatch.
  async function change({ o_password, n_password, confirmation }: Passwords): Promise<boolean> {
    if (!o_password || !n_password) {
      message.error(t('qingshuruwanzhengxinxi'));
      return false;
    }
    if (n_password !== confirmation) {
      message.error(t('mimabuyizhi'));
      return false;
    }
    try {
      // The repetition isn't sent; it only guards against a typing error.
      await adminChangePassword({ o_password, n_password });
    } catch (failure) {
      // The text is taken from the failure, with a general one to fall back on. The dialog isn't
      // closed here.
      message.error(await failureText(failure, t('xiugaishibai')));
      return false;
    }
    message.success(t('xiugaichenggong'));
    closeModal();
    return true;
  }
  return (
    <FormModal<Passwords>
      open={trigger}
      width={540}
      title={t('xiugaimima')}
      fields={fields}
      formData={{ username }}
      onOk={change}
      onCancel={closeModal}
    />
  );
}
