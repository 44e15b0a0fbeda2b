/*
 * Lets the user pick a module and a resource in it, and reports both to the parent, which holds
 * the choice. When a tree arrives, an effect chooses a resource without a click: the one last
 * clicked in that module, else the first that takes permissions. Clicks and that effect both go
 * through choose, which looks the key up in the current tree.
 */
import {
  ApartmentOutlined,
  ApiOutlined,
  DatabaseOutlined,
  FileOutlined,
  FolderOutlined,
  RobotOutlined,
  TableOutlined,
} from '@ant-design/icons';
import { type ReactNode, useEffect, useMemo, useRef } from 'react';
import { useTranslation } from 'react-i18next';
import type { TargetKey } from '../../../contracts/grants';
import { PermissionModuleSwitcher } from '../ModuleSwitcher';
import type { TargetNode, TargetPlace } from '../resourceTree';
import { type ModuleTree, useModuleTree } from '../trees';
import { ChoiceTree } from './ChoiceTree';

/** A resource with the module that it stands in. */
export interface ChosenResource extends TargetPlace {
  tree: ModuleTree;
}

interface ResourceLeftPanelProps {
  module: string;
  resource: ChosenResource | null;
  onChangeModule(module: string): void;
  onChangeResource(resource: ChosenResource | null): void;
}

const ICONS: Record<string, ReactNode> = {
  data_asset: <TableOutlined />,
  caliber: <TableOutlined />,
  data_source: <DatabaseOutlined />,
  external_connection: <ApiOutlined />,
  knowledge_base: <RobotOutlined />,
  enterprise_skill: <RobotOutlined />,
  digital_employee: <RobotOutlined />,
  personnel_department: <ApartmentOutlined />,
  personnel_role: <ApartmentOutlined />,
};

/** Chooses a module and a resource in it. Each module comes back with the resource that was chosen last. */
export function ResourceLeftPanel({ module, resource, onChangeModule, onChangeResource }: ResourceLeftPanelProps) {
  const { t } = useTranslation('pages/permissions');
  // Written by clicks alone, by module, and lost when the panel is unmounted. A ref will do, since
  // nothing drawn depends on it.
  const remembered = useRef<Record<string, TargetKey | undefined>>({});
  const { tree, onRetry } = useModuleTree(module);

  const choose = (key: TargetKey | undefined): void => {
    // Without a tree, or for a key that isn't in it, the parent gets null and so drops its former
    // choice.
    const place = key && tree?.places.get(key);
    onChangeResource(place && tree ? { ...place, tree } : null);
  };
  const latest = useRef(choose);
  // choose is new on each render. Reading it through the ref spares the next effect a dependency
  // that would make it run every time and undo clicks. It has to stand before that effect, because
  // effects run in order.
  useEffect(() => {
    latest.current = choose;
  });
  const first = useMemo(() => tree && firstChoice(tree, remembered.current[module]), [tree, module]);
  // The tree is a dependency too: after a reload `first` may be the same key, but the parent still
  // needs the place from the new tree.
  useEffect(() => latest.current(first), [first, tree]);

  return (
    <ChoiceTree<TargetNode>
      nodes={tree?.roots}
      onRetry={onRetry}
      selectedKey={resource?.node.key}
      iconOf={({ isGroup }) => (isGroup ? <FolderOutlined /> : (ICONS[module] ?? <FileOutlined />))}
      placeholder={t('labels.search.resource')}
      onSelect={({ key }) => {
        remembered.current[module] = key;
        choose(key);
      }}
    >
      <PermissionModuleSwitcher value={module} onChange={onChangeModule} />
    </ChoiceTree>
  );
}

/** The remembered resource, else the first one on which rights can be given. */
function firstChoice({ places }: ModuleTree, remembered: TargetKey | undefined): TargetKey | undefined {
  const isOpen = ({ node }: TargetPlace) => !node.disablePermission;
  const last = remembered && places.get(remembered);
  // A remembered resource that is gone or no longer takes permissions is passed over. If no
  // resource takes them, the result is undefined and nothing is chosen.
  return last && isOpen(last) ? remembered : [...places.values()].find(isOpen)?.node.key;
}
