/*
 * Shows departments or roles on the left and, for the one chosen there, its rights on the
 * resources of a module on the right. The outer component holds the choice: the left panel reports
 * it, and the right panel reads rights for that principal and module together. Rows and rights
 * arrive separately, so the rows can stay while another principal's rights are read. Cell states,
 * resets and changes find a row by its key in the tree that came with the rights.
 */
import { ApartmentOutlined, TeamOutlined } from '@ant-design/icons';
import { Empty, Segmented } from 'antd';
import { useCallback, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { getExplicitPermissions } from '../../../services/permission';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { SplitterLayout } from '../../../shell/ui/layout/SplitterLayout';
import { FIRST_MODULE } from '../catalogue';
import type { Pair } from '../change';
import { type CodeState, GrantIndex, mergedGrant, pathOf } from '../GrantIndex';
import { GrantTable } from '../GrantTable';
import { ChoiceTree } from '../left/ChoiceTree';
import { PermissionModuleSwitcher } from '../ModuleSwitcher';
import { type GroupType, loadPrincipals, type PrincipalNode } from '../principals';
import { appliesTo, type TargetNode } from '../resourceTree';
import { useModuleTree, useOpenRows } from '../trees';
import { useGrants } from '../useGrants';
import { useReset } from '../useReset';

const ICONS = { department: <ApartmentOutlined />, role: <TeamOutlined /> };

/** What a department or a role may do with the resources of a module. */
export function QuickPermission() {
  const [principal, setPrincipal] = useState<PrincipalNode>();
  return (
    <SplitterLayout
      leftDefaultSize={270}
      leftMinSize={250}
      leftMaxSize={600}
      leftPanel={<QuickPermissionLeftPanel onChange={setPrincipal} />}
      rightPanel={<QuickPermissionRightPanel principal={principal} />}
    />
  );
}

function QuickPermissionLeftPanel({ onChange }: { onChange(principal: PrincipalNode | undefined): void }) {
  const { t } = useTranslation('pages/permissions');
  const [type, setType] = useState<GroupType>('department');
  const [selected, setSelected] = useState<string>();
  // The last choice of each type. Choose a department and switch to roles: nothing is remembered
  // there yet, so the right side empties; switch back and that department is chosen again.
  const remembered = useRef<Partial<Record<GroupType, PrincipalNode>>>({});
  const { value: nodes, hasFailed, reload } = useLoaded(type, (one) => loadPrincipals(one as GroupType));

  function choose(principal: PrincipalNode | undefined): void {
    setSelected(principal?.key);
    onChange(principal);
  }
  return (
    <ChoiceTree
      key={type}
      nodes={nodes}
      onRetry={hasFailed ? reload : undefined}
      selectedKey={selected}
      iconOf={() => ICONS[type]}
      placeholder={t(`labels.search.${type}`)}
      onSelect={(principal) => {
        remembered.current[type] = principal;
        choose(principal);
      }}
    >
      <Segmented<GroupType>
        block
        aria-label={t('labels.principalType')}
        value={type}
        options={(['department', 'role'] as const).map((value) => ({ value, label: t(`labels.${value}`) }))}
        onChange={(next) => {
          setType(next);
          choose(remembered.current[next]);
        }}
      />
    </ChoiceTree>
  );
}

function QuickPermissionRightPanel({ principal }: { principal: PrincipalNode | undefined }) {
  const { t } = useTranslation('pages/permissions');
  const [module, setModule] = useState(FIRST_MODULE);
  const { loadTree, tree, onRetry } = useModuleTree(module);
  const grants = useGrants({
    subject: principal && `${module}/${principal.key}`,
    async load() {
      // Without a principal the subject is undefined, and useGrants then returns before it calls
      // this, so the assertion holds.
      const { type, id } = principal!.chain[0];
      const query = {
        module,
        principal_type: type,
        principal_id: id,
        with_parents: type === 'department' || undefined,
      };
      // The rows use the same loadTree, so another principal in the same module needs only the
      // permissions read anew.
      const [resources, { permissions, usual }] = await Promise.all([loadTree(), getExplicitPermissions(query)]);
      return { tree: resources, index: new GrantIndex(permissions, usual) };
    },
  });
  const { rights } = grants;
  // Tied to the module and not to the principal: folders opened for one department stay open for
  // the next, while another module begins anew.
  const openRows = useOpenRows(module, tree?.roots);

  const stateOf = useCallback(
    ({ key }: TargetNode, code: string): CodeState | undefined => {
      const place = rights?.tree.places.get(key);
      // Undefined means that the cell has no state: the rights aren't read yet, their tree lacks
      // the row, or the code doesn't apply to it.
      if (!principal || !place || !appliesTo(place.node, code, module)) return undefined;
      return rights?.index.stateOf(principal.chain, pathOf(place, rights.tree.places), code);
    },
    [rights, principal, module],
  );
  const ownOn = useCallback(
    ({ key }: TargetNode) => {
      const place = rights?.tree.places.get(key);
      // Only the first link of the chain, the principal itself, whereas stateOf passes the whole
      // chain. So a reset takes what was set for this principal, and nothing that comes from a
      // parent.
      return principal && rights && place ? rights.index.on(principal.chain[0], pathOf(place, rights.tree.places)) : [];
    },
    [rights, principal],
  );
  const pairOf = useCallback(
    (target: TargetNode): Pair | undefined =>
      principal &&
      rights && { principal: principal.chain[0], who: principal.name, target, grant: mergedGrant(ownOn(target)) },
    [rights, principal, ownOn],
  );
  // Memoised like ownOn, since the reset column is built again whenever either of them changes.
  const whoOf = useCallback(() => principal?.name ?? '', [principal]);
  const { column } = useReset({ module, grants, ownOn, whoOf });
  return (
    <div className="yqt-permission-rights">
      {principal && <h2>{principal.name}</h2>}
      <PermissionModuleSwitcher value={module} onChange={setModule} />
      {principal ? (
        <GrantTable
          {...{ module, grants, stateOf, pairOf }}
          {...openRows}
          reset={column}
          usualCodes={rights?.index.usualCodes}
          rows={tree?.roots}
          onRetryRows={onRetry}
          subject={module}
          rowKey="key"
          title={t('labels.resource')}
          nameOf={nameOf}
        />
      ) : (
        <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('labels.choosePrincipal')} />
      )}
    </div>
  );
}

/**
 * Kept outside the component, so that the table gets the same function at each drawing.
 */
const nameOf = ({ name }: TargetNode) => name;
