/*
 * Lets an administrator pick a resource in the left pane and see in the right pane what
 * departments or roles may do with it. ResourceView owns the chosen module and resource and passes
 * them to a render function, so other right panes can reuse the same left side. ResourceRightPanel
 * loads two things separately: the principals that form the rows, and the explicit grants along
 * the path of the resource. Its callbacks join the two for each cell of GrantTable and for
 * useReset.
 */
import { Empty, Segmented } from 'antd';
import { type ReactNode, useCallback, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { getExplicitPermissions } from '../../../services/permission';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { SplitterLayout } from '../../../shell/ui/layout/SplitterLayout';
import type { Pair } from '../change';
import { type CodeState, GrantIndex, mergedGrant, pathOf } from '../GrantIndex';
import { GrantTable } from '../GrantTable';
import { type ChosenResource, ResourceLeftPanel } from '../left/ResourceLeftPanel';
import { type GroupType, loadPrincipals, type PrincipalNode } from '../principals';
import { appliesTo, codesOf } from '../resourceTree';
import { useOpenRows } from '../trees';
import { useGrants } from '../useGrants';
import { useReset } from '../useReset';

export interface ResourcePanelProps {
  module: string;
  resource: ChosenResource;
}

/** A resource at the left, and whoever holds rights on it at the right. */
export function ResourceView({ children }: { children(props: ResourcePanelProps): ReactNode }) {
  const { t } = useTranslation('pages/permissions');
  const [module, setModule] = useState('portal_content');
  const [resource, setResource] = useState<ChosenResource | null>(null);
  return (
    <SplitterLayout
      leftDefaultSize={320}
      leftMinSize={280}
      leftMaxSize={600}
      leftPanel={
        <ResourceLeftPanel
          {...{ module, resource }}
          onChangeResource={setResource}
          onChangeModule={(next) => {
            // The resource belongs to the old module, so it is dropped together with the switch.
            // Otherwise the right pane would ask for the old resource under the new module.
            setResource(null);
            setModule(next);
          }}
        />
      }
      rightPanel={
        <div className="yqt-permission-rights">
          {resource ? (
            children({ module, resource })
          ) : (
            <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('labels.chooseResource')} />
          )}
        </div>
      }
    />
  );
}

/** Which departments and roles hold rights on a resource, also by folders and departments above. */
export const ResourcePermission = () => <ResourceView>{(props) => <ResourceRightPanel {...props} />}</ResourceView>;

function ResourceRightPanel({ module, resource }: ResourcePanelProps) {
  const { t } = useTranslation('pages/permissions');
  const [type, setType] = useState<GroupType>('department');
  // The rows depend on the type alone, so choosing another resource keeps them.
  const { value: rows, hasFailed, reload } = useLoaded(type, (one) => loadPrincipals(one as GroupType));
  const path = useMemo(() => pathOf(resource, resource.tree.places), [resource]);
  const { node } = resource;
  const codes = useMemo(() => codesOf(node, module), [node, module]);
  // The subject leaves out the type because the request names targets and no principal: one answer
  // serves both departments and roles.
  const grants = useGrants({
    subject: `${module}/${node.key}`,
    async load() {
      // The path is a list of lists of target keys, flattened for the request: [['a'], ['b', 'c']]
      // is sent as 'a,b,c'.
      const { permissions, usual } = await getExplicitPermissions({ module, targets: path.flat().join() });
      return new GrantIndex(permissions, usual);
    },
  });
  const { rights } = grants;
  const openRows = useOpenRows(type, rows);

  // Looks along the row's whole chain and the whole path, so an inherited right shows too. It is
  // undefined while nothing is loaded or when the code does not apply to this resource.
  const stateOf = useCallback(
    ({ chain }: PrincipalNode, code: string): CodeState | undefined =>
      appliesTo(node, code, module) ? rights?.stateOf(chain, path, code) : undefined,
    [rights, node, module, path],
  );
  // Takes chain[0] only, the principal of the row itself. Resetting and changing a row must not
  // touch grants that belong to others in its chain.
  const ownOn = useCallback(({ chain }: PrincipalNode) => rights?.on(chain[0], path) ?? [], [rights, path]);
  const pairOf = useCallback(
    (row: PrincipalNode): Pair | undefined =>
      rights && { principal: row.chain[0], who: row.name, target: node, grant: mergedGrant(ownOn(row)) },
    [rights, node, ownOn],
  );
  const { column } = useReset({ module, grants, ownOn, whoOf });
  return (
    <>
      <div className="yqt-permission-head">
        <h2>{node.name}</h2>
        <Segmented<GroupType>
          aria-label={t('labels.principalType')}
          value={type}
          options={(['department', 'role'] as const).map((value) => ({ value, label: t(`labels.${value}`) }))}
          onChange={setType}
        />
      </div>
      <GrantTable
        {...{ module, grants, stateOf, pairOf }}
        {...openRows}
        reset={column}
        usualCodes={rights?.usualCodes}
        rows={rows}
        onRetryRows={hasFailed ? reload : undefined}
        subject={type}
        rowKey="key"
        codes={codes}
        title={t(`labels.${type}`)}
        nameOf={nameOf}
      />
    </>
  );
}

/**
 * Kept outside the component, like whoOf, so that the functions stay the same between renders.
 */
const nameOf = ({ name }: PrincipalNode) => name;
const whoOf = (row?: PrincipalNode) => row?.name ?? '';
