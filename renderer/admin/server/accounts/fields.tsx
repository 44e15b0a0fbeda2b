/*
 * Builds the fields of the account form for its three modes. Adding asks for the details and a
 * password with its confirmation, editing leaves the passwords out, and changing a password shows
 * the locked username with a new password. Small helpers give a field its common shape, and the
 * modes spread it and override single parts.
 */
import type { Say } from '../../../locales/texts';
import type { SettingsField } from '../../../shell/ui/form/DynamicTabModal';
import { keepsValue } from '../../people/keepsValue';
import { PasswordRow } from '../../people/PasswordRow';

export interface AccountValues {
  username: string;
  realname?: string;
  password?: string;
  password_confirm?: string;
  phone?: string;
  email?: string;
}

type Field = SettingsField<AccountValues>;

export type AccountMode = 'add' | 'edit' | 'changePassword';

export function accountFields(
  t: Say<['pages/administeredManage', 'components/tip', 'common']>,
  mode: AccountMode,
  account: { realname?: string; email?: string } | undefined,
): Field[] {
  // An override of `extraProps` replaces this object whole, so it has to repeat `maxLength` or
  // `autoComplete` where they should stay.
  const text = (name: keyof AccountValues, label: string): Field => ({
    ...{ name, label, placeholder: t('common:qingshuru') },
    extraProps: { maxLength: 100, autoComplete: 'off' },
  });
  const username: Field = {
    ...text('username', t('columns.yonghuming')),
    rules: [{ required: true, whitespace: true, message: `${t('columns.yonghuming')}${t('common:weibiyao')}` }],
  };
  if (mode === 'changePassword') {
    return [
      { ...username, extraProps: { disabled: true } },
      {
        name: 'password',
        label: t('common:mima'),
        type: 'custom',
        rules: [{ required: true, message: `${t('common:mima')}${t('common:weibiyao')}` }],
        customRender: () => <PasswordRow />,
      },
    ];
  }
  const password = (name: 'password' | 'password_confirm', label: string): Field => ({
    ...text(name, label),
    rules: [{ required: true, message: `${label}${t('common:weibiyao')}` }],
    extraProps: { type: 'password', autoComplete: 'new-password' },
  });
  // `dependencies` has the form check this field again when the password changes, so a
  // confirmation that matched earlier doesn't stay accepted.
  const confirmation = password('password_confirm', t('common:querenmima'));
  // Only an edit has stored values to compare with; when adding, `keepsValue` receives undefined.
  const kept = mode === 'edit' ? account : undefined;
  return [
    username,
    { ...text('realname', t('columns.xingming')), rules: [keepsValue(kept?.realname, t('account.cannotRemove'))] },
    ...(mode === 'add'
      ? [
          password('password', t('common:mima')),
          {
            ...confirmation,
            dependencies: ['password'],
            validateTrigger: ['onChange', 'onBlur'],
            rules: [
              ...(confirmation.rules ?? []),
              ({ getFieldValue }: { getFieldValue(name: string): unknown }) => ({
                // An empty value passes here because the required rule before it already reports
                // that.
                async validator(_rule: unknown, value?: string) {
                  if (value && value !== getFieldValue('password')) throw new Error(t('common:mimabuzhun'));
                },
              }),
            ],
          },
        ]
      : []),
    text('phone', t('columns.shouji')),
    { ...text('email', t('columns.youxiang')), rules: [keepsValue(kept?.email, t('account.cannotRemove'))] },
  ];
}
