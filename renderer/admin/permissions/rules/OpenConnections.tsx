/*
 * Warns that a principal can query data connections directly, and offers to deny that.
 * connectionsOf works out which connections are open, the component narrows them to the sheet's
 * own connection if it has one, and the button writes a denial for each that is left. Afterwards
 * the list is read again, so the warning shrinks or disappears according to what the server now
 * answers.
 */
import { Alert, Button } from 'antd';
import { useTranslation } from 'react-i18next';
import type { SheetSource } from '../../../contracts/data';
import type { Say } from '../../../locales/texts';
import { getEffectivePermissions, getExplicitPermissions } from '../../../services/permission';
import { upsertRpPt } from '../../../shell/core/explicitPermissions';
import { failureText } from '../../../shell/core/failures';
import { listText } from '../../../shell/core/translations';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import type { Principal } from '../GrantIndex';
import { loadPermissionResourceTree, type TargetNode } from '../resourceTree';

/**
 * The tree, both permission queries and the written denials must all name the same module.
 */
const module = 'data_source';

/** The connections that somebody may query. Nobody's grant means that a department or role may. */
async function connectionsOf(principal: Principal, t: Say<['pages/permissions', 'common']>): Promise<TargetNode[]> {
  const { type: principal_type, id: principal_id } = principal;
  const all = await loadPermissionResourceTree(module, t);
  // A user is judged by the effective verdicts: a connection counts as open only if its verdict
  // allows use, so one without a verdict is left out.
  if (principal_type === 'user') {
    const verdicts = await getEffectivePermissions({ module, user_id: principal_id });
    // Ids are compared as strings here and below, so 7 and '7' are the same connection.
    const open = new Set(
      verdicts.flatMap(({ resource, capabilities }) => (capabilities.use?.allowed ? String(resource.id) : [])),
    );
    return all.filter(({ id }) => open.has(String(id)));
  }
  // For a department or role the test is reversed: all connections are open except those with an
  // explicit denial. Of connections 1, 2 and 3 with a denial on 2, the result is 1 and 3.
  const { permissions } = await getExplicitPermissions({ module, principal_type, principal_id });
  const closed = new Set(
    permissions.flatMap((grant) => (grant.permissions.use === 'deny' ? String(grant.instance_id) : [])),
  );
  return all.filter(({ id }) => !closed.has(String(id)));
}

/** Limits on rows and columns don't hold for a query of one's own: says where one is possible, and closes the way. */
export function OpenConnections({ principal, source }: { principal: Principal; source?: SheetSource }) {
  const { t } = useTranslation(['pages/permissions', 'common']);
  const message = useMessage();
  const {
    value = [],
    hasFailed,
    reload,
  } = useLoaded(`${principal.type}:${principal.id}`, () => connectionsOf(principal, t));
  // A sheet read from a database concerns that one connection; with any other source, or none
  // known yet, all open connections are named.
  const own = source?.type === 'db' ? String(source.data_source) : undefined;
  const open = value.filter(({ id }) => own === undefined || String(id) === own);
  const [isClosing, close] = useSingleRun(async () => {
    try {
      // The denials go out one after another, and a failure ends the loop: if the second of three
      // fails, the first stays denied and the third is not tried.
      for (const { id: instance_id } of open) {
        await upsertRpPt({
          ...{ module_type: module, principal_type: principal.type, principal_id: principal.id },
          ...{ target_type: 'resource', instance_id, permissions: { use: 'deny' } },
        });
      }
    } catch (failure) {
      message.error(await failureText(failure, t('messages.updatePermissionFail')));
    }
    // Runs after a failure as well, since some denials may already have been stored.
    await reload();
  });
  if (hasFailed) {
    const retry = <Button onClick={() => void reload()}>{t('common:chongshi')}</Button>;
    return <Alert type="error" showIcon title={t('openConnections.failed')} action={retry} />;
  }
  // Also the case during the first load, when value falls back to an empty list.
  if (!open.length) return null;
  return (
    <Alert
      type="warning"
      showIcon
      title={t('openConnections.warning', { names: listText(open.map(({ name }) => name)) })}
      action={
        <Button loading={isClosing} onClick={() => void close()}>
          {t('openConnections.close')}
        </Button>
      }
    />
  );
}
