import type { ServerOrganisation } from '../../../services/admin_orgList';
import type { ResourceNode } from '../../../shell/ui/resource/resourceNode';
import { getUserDisplayName } from '../../../shell/ui/userName';

export const ROOT = 'root';

/** An organisation is known by its id, or by its code where it has none. */
export const keyOf = ({ id, code }: Pick<ServerOrganisation, 'id' | 'code'>): string => String(id ?? code);

export const toTree = (organisations: readonly ServerOrganisation[], title: string): ResourceNode[] => [
  {
    ...{ key: ROOT, title, type: 'all' },
    children: organisations.map((one) => ({ key: keyOf(one), title: one.name, type: 'organisation' })),
  },
];

export const adminText = ({ admins = [], orgAdmin }: Partial<ServerOrganisation>): string =>
  admins.length ? admins.map(getUserDisplayName).join(',') : orgAdmin || '-';

/** The server replaces the administrators by these, so they have to be those of this moment. */
export const adminIds = ({ admins = [] }: Partial<ServerOrganisation>) =>
  admins.flatMap(({ id }) => (id === undefined || id === null || id === '' ? [] : id));

/** The quota as typed; nothing that is no number. */
export const quotaOf = (typed: unknown): number => Number(typed) || 0;
