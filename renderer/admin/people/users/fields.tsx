/*
 * Defines the form fields of the user dialog as plain descriptions that useUserEditor hands to
 * FormModal. userFields makes the full form and ends it with authorisationFields, which also
 * serves alone when a user is only authorised. passwordField is shared in the same way between the
 * form for a new user and the password reset. The choices are passed in, so nothing is loaded
 * here.
 */
import type { Id } from '../../../contracts/widget';
import type { Say } from '../../../locales/texts';
import type { Role } from '../../../services/organisation';
import type { SettingsField } from '../../../shell/ui/form/DynamicTabModal';
import { OrganisationPicker, type OrganisationPickerProps } from '../../../shell/ui/organisation/OrganisationPicker';
import { keepsValue } from '../keepsValue';
import { PasswordRow } from '../PasswordRow';
import { ANALYSIS_USER, type UserRecord, type UserValues } from '../userRequest';

type Translate = Say<'pages/userManagement'>;

/** What the fields offer to choose from. */
export interface UserChoices {
  roles: readonly Role[];
  /** The parts of what an analysis user can do. */
  scope: readonly Role[];
}

const choicesOf = (list: readonly Role[]) => list.map(({ id, name }) => ({ value: id, label: name }));

/**
 * Takes only the scope, so the whole UserChoices fits as well. The permissions depend on authType
 * being ANALYSIS_USER, the value of the first radio option; with 0 there is nothing to pick.
 */
export const authorisationFields = (
  t: Translate,
  { scope }: Pick<UserChoices, 'scope'>,
): SettingsField<UserValues>[] => [
  {
    name: 'authType',
    label: t('auth.grantAs'),
    type: 'radio',
    rules: [{ required: true, message: t('auth.selectType') }],
    options: [
      { value: ANALYSIS_USER, label: t('auth.analysis') },
      { value: 0, label: t('auth.noneAction') },
    ],
  },
  {
    name: 'yqt_permissions',
    label: t('auth.permissionScope'),
    type: 'checkbox',
    rules: [{ required: true, message: t('auth.selectPermission') }],
    options: choicesOf(scope),
    dependency: { condition: { field: 'authType', value: ANALYSIS_USER } },
  },
];

export const passwordField = (t: Translate): SettingsField<UserValues> => ({
  name: 'password',
  label: t('field.password'),
  type: 'custom',
  rules: [{ required: true, message: t('form.passwordRequired') }],
  customRender: () => <PasswordRow />,
});

interface DepartmentsProps extends Pick<OrganisationPickerProps, 'id' | 'onChange' | 'placeholder'> {
  /** Of a stored user with their names, of a changed one the ids alone. */
  value?: readonly (Id | { value: Id })[];
}

/**
 * Brings both shapes of value down to ids, since the picker is given ids alone: [{ value: 3 }, 7]
 * becomes [3, 7]. Without a value it gets an empty list.
 */
const Departments = ({ value = [], ...picker }: DepartmentsProps) => (
  <OrganisationPicker
    {...picker}
    kind="department"
    multiple
    value={value.map((entry) => (typeof entry === 'object' ? entry.value : entry))}
  />
);

/** For an edited user, else for a new one. */
export function userFields(
  t: Translate,
  choices: UserChoices,
  edited: UserRecord | undefined,
): SettingsField<UserValues>[] {
  // The template keys need a form.* text and a form.*Placeholder text for each of the four names.
  const text = (name: 'username' | 'realname' | 'mobile' | 'email'): SettingsField<UserValues> => ({
    name,
    label: t(`form.${name}`),
    placeholder: t(`form.${name}Placeholder`),
    extraProps: { maxLength: 100, autoComplete: 'off' },
  });
  // For a new user edited is undefined, so keepsValue gets no earlier value to hold on to. For a
  // stored one it gets the present name or email.
  const kept = t('form.cannotRemove');
  return [
    {
      ...text('username'),
      rules: [{ required: true, whitespace: true, message: t('form.usernameRequired') }],
      extraProps: { maxLength: 100, autoComplete: 'off', disabled: edited !== undefined },
    },
    { ...text('realname'), rules: [keepsValue(edited?.realname, kept)] },
    ...(edited ? [] : [passwordField(t)]),
    text('mobile'),
    { ...text('email'), rules: [{ type: 'email', message: t('form.emailInvalid') }, keepsValue(edited?.email, kept)] },
    {
      name: 'departments',
      label: t('form.departments'),
      type: 'custom',
      customRender: () => <Departments placeholder={t('common:qingxuanze')} />,
    },
    {
      name: 'roles',
      label: t('form.roles'),
      type: 'select',
      placeholder: t('common:qingxuanze'),
      options: choicesOf(choices.roles),
      extraProps: { mode: 'multiple', allowClear: true, showSearch: { optionFilterProp: 'label' } },
    },
    ...authorisationFields(t, choices),
  ];
}
