/*
 * Lists users page by page with what each may finally do with one chosen resource, and lets those
 * rights be changed or reset. ResourceView supplies the resource; the right panel loads one page
 * of verdicts together with the explicit grants on the resource. The search box and the pagination
 * both write to one query, and that query is part of the subject of the grants, so a new query
 * means a new load. Changing a right on a group needs a further request for the user's grants
 * below it.
 */
import { useCallback, useEffect, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { getExplicitPermissions, getUsersOfTarget, type UserVerdict } from '../../../services/permission';
import { SearchFilter } from '../../../shell/ui/list/SearchFilter';
import { getUserDisplayLabel } from '../../../shell/ui/userName';
import { getPermissionsKey } from '../catalogue';
import { cellOf, type Pair } from '../change';
import { type CodeState, GrantIndex, mergedGrant, type Principal, pathOf } from '../GrantIndex';
import { GrantTable } from '../GrantTable';
import { appliesTo, codesOf } from '../resourceTree';
import { useGrants } from '../useGrants';
import { useQuestionAboutLimits } from '../useQuestionAboutLimits';
import { useReset } from '../useReset';
import { copiedState, grantsBelow, limitedSheets, rulesFromElsewhere, stateOfVerdict } from '../verdicts';
import { type ResourcePanelProps, ResourceView } from './ByResource';

interface UserRow {
  key: string;
  name: string;
  principal: Principal;
  verdict: UserVerdict;
  /**
   * Users form a flat list, so a row has no children.
   */
  children?: undefined;
}

/** What each user may do with a resource in the end. */
export const ResourceUserPermission = () => (
  <ResourceView>
    {(props) => <ResourceUserRightPanel key={`${props.module}/${props.resource.node.key}`} {...props} />}
  </ResourceView>
);

const PAUSE_MS = 300;

function ResourceUserRightPanel({ module, resource }: ResourcePanelProps) {
  const { t } = useTranslation('pages/permissions');
  const { node, tree } = resource;
  const codes = useMemo(() => codesOf(node, module), [node, module]);
  // The parent keys this panel by module and resource. Another choice mounts it anew, and both the
  // typed text and the page start over.
  const [typed, setTyped] = useState('');
  const [query, setQuery] = useState({ p: 1, count: 50, search: '' });
  // Waits for a pause in typing before searching. An unchanged search keeps the same query object,
  // so no reload follows; a new one goes back to page 1, since the old page may not exist in the
  // new result.
  useEffect(() => {
    const search = typed.trim();
    const timer = setTimeout(
      () => setQuery((last) => (last.search === search ? last : { ...last, p: 1, search })),
      PAUSE_MS,
    );
    // Each keystroke cancels the timer of the one before, and so does leaving the panel.
    return () => clearTimeout(timer);
  }, [typed]);
  const path = useMemo(() => pathOf(resource, tree.places), [resource, tree]);

  const grants = useGrants({
    subject: `${module}/${node.key}/${JSON.stringify(query)}`,
    failedText: t('messages.getUserFinalFail'),
    async load() {
      // Only path[0] is asked for, because the verdicts already include what is inherited and the
      // grants serve just for editing the resource itself.
      const [users, { permissions }] = await Promise.all([
        getUsersOfTarget({ module, target: node.key, ...query, search: query.search || undefined }),
        getExplicitPermissions({ module, targets: path[0]?.join() ?? '' }),
      ]);
      const rows = users.results.map((verdict): UserRow => {
        const { id } = verdict.user;
        // The verdict stays on the row, so the cells need no lookup by user.
        return { key: `user:${id}`, name: getUserDisplayLabel(verdict.user), principal: { type: 'user', id }, verdict };
      });
      return { rows, total: users.count, index: new GrantIndex(permissions) };
    },
  });
  const { rights } = grants;
  const askAboutLimits = useQuestionAboutLimits();

  const ownOn = useCallback(
    ({ principal }: UserRow, from = rights) => from?.index.on(principal, path) ?? [],
    [rights, path],
  );
  const { column } = useReset({ module, grants, ownOn, verdictOf, whoOf });
  const stateOf = useCallback(
    ({ verdict }: UserRow, code: string): CodeState | undefined =>
      appliesTo(node, code, module) ? stateOfVerdict(verdict, code) : undefined,
    [node, module],
  );
  const pairOf = useCallback(
    (row: UserRow): Pair => ({
      principal: row.principal,
      who: row.name,
      target: node,
      grant: mergedGrant(ownOn(row)),
      elsewhere: rulesFromElsewhere(row.verdict),
    }),
    [node, ownOn],
  );
  const changeOf = useCallback(
    async (row: UserRow, code: string, allowed: boolean) => {
      const { type, id } = row.principal;
      // Stays empty for a resource that is not a group, as nothing lies below it.
      let below: ReturnType<typeof grantsBelow> = [];
      if (node.isGroup) {
        const of = { module, principal_type: type, principal_id: id };
        // The page's own index covers only this resource, so the grants further down are fetched
        // for this one user. If that fails the change is dropped, because it would be saved
        // without knowing what lies below.
        const found = await getExplicitPermissions(of, { isShown: false }).catch(() => undefined);
        if (!found) return undefined; // the HTTP client has told the user
        below = grantsBelow(node, row.principal, new GrantIndex(found.permissions), tree);
        if (!(await askAboutLimits(limitedSheets(below), row.name))) return undefined;
      }
      return () => {
        // Looks the row up again by key in the newest data. The user may no longer be on the
        // loaded page, and then the row that was clicked has to do.
        const now = grants.newest()?.rows.find(({ key }) => key === row.key) ?? row;
        // The clicked code wins, then a state saved for the cell, then the verdict. Cells are
        // keyed by the user's row here, since the resource is the same for the whole table.
        const isAllowed = (one: string) =>
          one === code
            ? allowed
            : (grants.savedState(cellOf(row.key, one)) ?? stateOfVerdict(now.verdict, one).allowed);
        // When there is no newest data, passing undefined brings in the default of ownOn, the
        // rights of this render.
        const own = mergedGrant(ownOn(row, grants.newest()));
        return copiedState(
          getPermissionsKey(module),
          isAllowed,
          own,
          below.flatMap((inner) => inner.grants),
        );
      };
    },
    [node, tree, module, grants, ownOn, askAboutLimits],
  );
  const pagination = useMemo(
    () => ({
      current: query.p,
      pageSize: query.count,
      total: rights?.total ?? 0,
      // Another page size returns to page 1: going from page 3 at 50 rows to 100 rows shows page
      // 1, while a plain move to page 4 keeps the size.
      onChange: (p: number, count: number) => setQuery((last) => ({ ...last, p: count === last.count ? p : 1, count })),
    }),
    [query, rights],
  );
  return (
    <>
      <div className="yqt-permission-head">
        <h2>{node.name}</h2>
        <SearchFilter placeholder={t('labels.search.user')} onSearch={setTyped} />
      </div>
      <GrantTable
        {...{ module, grants, stateOf, pairOf, changeOf, pagination }}
        reset={column}
        rows={rights?.rows}
        subject={JSON.stringify(query)}
        rowKey="key"
        codes={codes}
        title={t('labels.user')}
        nameOf={nameOf}
      />
    </>
  );
}

const nameOf = ({ name }: UserRow) => name;
const whoOf = (row?: UserRow) => row?.name ?? '';
const verdictOf = ({ verdict }: UserRow) => verdict;
