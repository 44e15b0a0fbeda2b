/*
 * Shows what one user may do with each resource of a module, and lets it be changed or reset. The
 * left pane lists users and reports the choice and its loading state to UserFinalPermission, which
 * passes both to the right pane. There the resource tree, the final verdicts and the user's own
 * explicit grants are loaded as one set. Cells are drawn from the verdicts, while edits and resets
 * work on the user's own grants. A change first asks about limits further down and then computes
 * what to save from the newest data.
 */
import { RollbackOutlined, UserOutlined } from '@ant-design/icons';
import { Button, Empty, Spin } from 'antd';
import { useCallback, useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Id } from '../../../contracts/widget';
import { getEffectivePermissions, getExplicitPermissions } from '../../../services/permission';
import { useFeaturePermission } from '../../../shell/core/featurePermissions';
import { PERMISSIONS } from '../../../shell/core/permissions';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { SplitterLayout } from '../../../shell/ui/layout/SplitterLayout';
import { type People, usePeople } from '../../../shell/ui/organisation/people';
import { FIRST_MODULE, getPermissionsKey } from '../catalogue';
import { cellOf, type Pair } from '../change';
import { type CodeState, GrantIndex, mergedGrant, pathOf } from '../GrantIndex';
import { GrantTable } from '../GrantTable';
import { ChoiceTree } from '../left/ChoiceTree';
import { PermissionModuleSwitcher } from '../ModuleSwitcher';
import { appliesTo, type TargetNode } from '../resourceTree';
import { useModuleTree, useOpenRows } from '../trees';
import { useGrants } from '../useGrants';
import { useQuestionAboutLimits } from '../useQuestionAboutLimits';
import { useReset } from '../useReset';
import {
  copiedState,
  grantsBelow,
  indexVerdicts,
  limitedSheets,
  rulesFromElsewhere,
  stateOfVerdict,
} from '../verdicts';

interface ChosenUser {
  key: string;
  id: Id;
  name: string;
}

/** What one user may do in the end, whichever grant it comes from. */
export function UserFinalPermission() {
  const [user, setUser] = useState<ChosenUser>();
  // Starts as true, so the first render shows a spinner and not the request to choose a user.
  const [isLoading, setLoading] = useState(true);
  return (
    <SplitterLayout
      leftDefaultSize={270}
      leftMinSize={250}
      leftMaxSize={600}
      leftPanel={<UserFinalLeftPanel user={user} onChangeUser={setUser} onLoadingChange={setLoading} />}
      rightPanel={<UserFinalRightPanel user={user} waitingUser={isLoading && !user} />}
    />
  );
}

interface LeftPanelProps {
  user: ChosenUser | undefined;
  onChangeUser(user: ChosenUser): void;
  onLoadingChange(isLoading: boolean): void;
}

/**
 * The key carries a prefix, so id 5 becomes 'user:5'. The bare id is kept beside it for requests.
 */
const toChoice = (user: People[number]): ChosenUser => ({
  key: `user:${user.id}`,
  id: user.id as Id,
  name: user.label,
});

function UserFinalLeftPanel({ user, onChangeUser, onLoadingChange }: LeftPanelProps) {
  const { t } = useTranslation('pages/permissions');
  const { people, hasFailed, reload } = usePeople();
  const users = useMemo(() => people?.map(toChoice), [people]);
  // A failed load also ends the waiting; the right pane then shows its empty state while the left
  // one offers a retry.
  const isLoading = !users && !hasFailed;
  useEffect(() => onLoadingChange(isLoading), [isLoading, onLoadingChange]);
  // Chooses the first user when nobody is chosen yet. Once there is a user this is undefined, so a
  // reloaded list does not override the choice.
  const first = user ? undefined : users?.[0];
  useEffect(() => {
    if (first) onChangeUser(first);
  }, [first, onChangeUser]);
  return (
    <ChoiceTree
      nodes={users}
      onRetry={hasFailed ? reload : undefined}
      selectedKey={user?.key}
      iconOf={() => <UserOutlined />}
      placeholder={t('labels.search.user')}
      onSelect={onChangeUser}
    />
  );
}

function UserFinalRightPanel({ user, waitingUser }: { user: ChosenUser | undefined; waitingUser: boolean }) {
  const { t } = useTranslation('pages/permissions');
  const message = useMessage();
  const canEdit = useFeaturePermission().hasFeature(PERMISSIONS.m_permission.f_permission_edit);
  const [module, setModule] = useState(FIRST_MODULE);
  const { loadTree, tree, onRetry } = useModuleTree(module);
  // The subject is undefined until a user is chosen, and load relies on that: it reads user!.id
  // and must not run without a user.
  const grants = useGrants({
    subject: user && `${module}/${user.key}`,
    failedText: t('messages.getUserFinalFail'),
    async load() {
      const id = user!.id;
      // The three requests run side by side, and one failure rejects them all. Tree, verdicts and
      // grants therefore arrive together and describe the same module and user.
      const [resources, verdicts, { permissions }] = await Promise.all([
        loadTree(),
        getEffectivePermissions({ module, user_id: id }),
        getExplicitPermissions({ module, principal_type: 'user', principal_id: id }),
      ]);
      return { tree: resources, verdicts: indexVerdicts(verdicts), permissions, index: new GrantIndex(permissions) };
    },
  });
  const { rights } = grants;
  const openRows = useOpenRows(module, tree?.roots);
  const askAboutLimits = useQuestionAboutLimits();
  // Memoised because the callbacks below depend on it; a new object in each render would rebuild
  // them all.
  const principal = useMemo(() => ({ type: 'user' as const, id: user?.id ?? '' }), [user]);

  // The user's own grants on a node. The second parameter lets changeOf look into newer data than
  // what this render holds.
  const ownOn = useCallback(
    (node: TargetNode, from = rights) => {
      // A node missing from the loaded tree has no path, and gives an empty list just as unloaded
      // data does.
      const place = from?.tree.places.get(node.key);
      return from && place ? from.index.on(principal, pathOf(place, from.tree.places)) : [];
    },
    [rights, principal],
  );
  const verdictOf = useCallback(({ key }: TargetNode) => rights?.verdicts.get(key), [rights]);
  const who = user?.name ?? '';
  const whoOf = useCallback(() => who, [who]);
  const { column, resetAll, isResettingAll } = useReset({ module, grants, ownOn, verdictOf, whoOf });
  const stateOf = useCallback(
    (node: TargetNode, code: string): CodeState | undefined =>
      rights && appliesTo(node, code, module) ? stateOfVerdict(verdictOf(node), code) : undefined,
    [rights, module, verdictOf],
  );
  const pairOf = useCallback(
    (target: TargetNode): Pair | undefined => {
      // Rules that come from elsewhere than the user's own grant travel with the pair, next to
      // that grant.
      const elsewhere = rulesFromElsewhere(verdictOf(target));
      return rights && { principal, who, target, grant: mergedGrant(ownOn(target)), elsewhere };
    },
    [rights, principal, who, ownOn, verdictOf],
  );
  // Works in two steps. The outer part may ask a question and returns undefined to drop the
  // change; the function it returns computes the state to save when it is called, which may be
  // after other changes.
  const changeOf = useCallback(
    async (node: TargetNode, code: string, allowed: boolean) => {
      if (!rights) return undefined;
      // Collects the user's grants below this node, so that limits on sheets there are put to the
      // administrator before anything is changed.
      const limited = limitedSheets(grantsBelow(node, principal, rights.index, rights.tree));
      if (!(await askAboutLimits(limited, who))) return undefined;
      return () => {
        // The data may have been loaded again while the question was open, so the newest is
        // preferred to what was captured.
        const now = grants.newest() ?? rights;
        // Decides each code in order: the clicked one takes its new value, then a state already
        // saved for that cell, then the verdict. If 'a' is switched on while 'b' was saved as
        // false and its verdict still says true, the result is a on, b off. The ?? matters here,
        // since a saved false must not fall through to the verdict.
        const isAllowed = (one: string) =>
          one === code
            ? allowed
            : (grants.savedState(cellOf(node.key, one)) ?? stateOfVerdict(now.verdicts.get(node.key), one).allowed);
        const below = grantsBelow(node, principal, now.index, now.tree).flatMap((inner) => inner.grants);
        // The state is built over all permission keys of the module, not just the clicked one,
        // because the other rights must be carried along from what holds now.
        return copiedState(getPermissionsKey(module), isAllowed, mergedGrant(ownOn(node, now)), below);
      };
    },
    [rights, grants, principal, who, module, ownOn, askAboutLimits],
  );

  return (
    <div className="yqt-permission-rights">
      {user && <h2>{user.name}</h2>}
      <div className="yqt-permission-head">
        <PermissionModuleSwitcher value={module} onChange={setModule} />
        {canEdit && (
          <Button
            icon={<RollbackOutlined />}
            loading={isResettingAll}
            disabled={user && !rights}
            onClick={() => {
              // With a user chosen the button is disabled until the rights are there. Without one
              // it stays enabled, so that a click can explain what is missing.
              if (user) resetAll(rights?.permissions ?? []);
              else message.warning(t('messages.selectUserFirst'));
            }}
          >
            {t('labels.resetAll')}
          </Button>
        )}
      </div>
      {user ? (
        <GrantTable
          {...{ module, grants, stateOf, pairOf, changeOf }}
          {...openRows}
          reset={column}
          rows={tree?.roots}
          onRetryRows={onRetry}
          subject={module}
          rowKey="key"
          title={t('labels.resource')}
          nameOf={nameOf}
        />
      ) : waitingUser ? (
        <Spin />
      ) : (
        <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('labels.chooseUser')} />
      )}
    </div>
  );
}

const nameOf = ({ name }: TargetNode) => name;
