/*
 * Lists the search conditions above the user table: free text, department, role, authorisation
 * type and status. The roles come from the caller and may still be undefined while they load; the
 * role filter then has no options.
 */
import type { Say } from '../../../locales/texts';
import type { Role } from '../../../services/organisation';
import type { QueryCondition } from '../../../shell/ui/list/queryCondition';
import { OrganisationPicker } from '../../../shell/ui/organisation/OrganisationPicker';
import { ANALYSIS_USER } from '../userRequest';

export const userFilters = (
  t: Say<['pages/userManagement', 'common']>,
  roles: readonly Role[] = [],
): QueryCondition[] => [
  { key: 'search', label: t('filter.person'), placeholder: t('filter.personHint'), width: 230 },
  {
    key: 'department',
    label: t('field.departments'),
    type: 'custom',
    width: 220,
    // The picker returns its choice through onChange, and the list hands it back as value.
    render: ({ id, value, onChange, style }) => (
      <OrganisationPicker kind="department" {...{ id, style }} value={value as string} onChange={onChange} />
    ),
  },
  {
    key: 'role',
    label: t('field.roles'),
    type: 'select',
    width: 190,
    options: roles.map(({ id, name }) => ({ value: id, label: name })),
  },
  {
    key: 'yqt_type',
    label: t('auth.type'),
    type: 'select',
    width: 190,
    options: [
      { value: String(ANALYSIS_USER), label: t('auth.analysis') },
      { value: '0', label: t('auth.none') },
    ],
  },
  {
    key: 'is_active',
    label: t('field.status'),
    type: 'select',
    width: 160,
    options: [
      { value: 'true', label: t('state.active') },
      { value: 'false', label: t('state.inactive') },
    ],
  },
];
