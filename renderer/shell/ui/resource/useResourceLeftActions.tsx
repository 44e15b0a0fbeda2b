/*
 * Builds the buttons that create folders and entities in a directory panel, and holds small
 * helpers that draw a node's icon and count what lies below it. The hook returns an array of keyed
 * elements, the folder button first and then at most one button for entities. In an entity view
 * the buttons stay visible but are disabled, with a hint that says why. ResourceHeaderMeta takes
 * its numbers from useResourceStats, which walks the tree below the given node.
 */
import { DownOutlined, FolderAddOutlined } from '@ant-design/icons';
import { Button, type MenuProps, Tooltip } from 'antd';
import { type ReactNode, useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import { SvgAssFolder } from '../icons';
import { ChoiceMenu } from '../menu/ChoiceMenu';
import { isFolder, type ResourceNode } from './resourceNode';

interface LeftActions {
  /**
   * Stands in for both flags below where they are undefined. With canAdd true and canAddEntity
   * false, only the folder button is left.
   */
  canAdd?: boolean;
  canAddFolder?: boolean;
  canAddEntity?: boolean;
  /** The right pane shows an entity, into which nothing can be put. */
  isEntityView?: boolean;
  onAddFolder?(): void;
  onAddEntity?(): void;
  /**
   * The single entity button needs this and onAddEntity; without either it isn't drawn, even if
   * canAddEntity is true.
   */
  addEntityLabel?: ReactNode;
  addEntityIcon?: ReactNode;
  /** Several kinds of entities to choose from. */
  dropdownEntityItems?: MenuProps['items'];
  dropdownEntityLabel?: ReactNode;
  dropdownEntityIcon?: ReactNode;
}

/** The buttons of the directory panel that create a folder or an entity. */
export function useResourceLeftActions({
  canAdd = false,
  canAddFolder = canAdd,
  canAddEntity = canAdd,
  isEntityView = false,
  onAddFolder,
  onAddEntity,
  addEntityLabel,
  addEntityIcon,
  dropdownEntityItems,
  dropdownEntityLabel,
  dropdownEntityIcon = addEntityIcon,
}: LeftActions): ReactNode[] {
  const { t } = useTranslation(['pages/dataApplication', 'components/resource']);
  // Handlers, labels, icons and items are compared by identity, so a caller that makes them anew
  // on each render gets a new array each time.
  return useMemo(() => {
    const buttons: ReactNode[] = [];
    // Without a title the Tooltip doesn't open, so the hint shows only while the buttons are
    // disabled.
    const why = isEntityView ? t('components/resource:xianxuanwenjianjia') : undefined;
    if (canAddFolder) {
      buttons.push(
        <Tooltip key="newFolder" title={why}>
          <Button
            color="primary"
            variant="filled"
            disabled={isEntityView}
            icon={<FolderAddOutlined style={{ fontSize: 14 }} />}
            onClick={onAddFolder}
          >
            {t('xinjianwenjianjia')}
          </Button>
        </Tooltip>,
      );
    }
    // A list with items wins over onAddEntity; an empty one falls through to the single button.
    if (canAddEntity && dropdownEntityItems?.length) {
      const choice = (
        <Button block color="primary" variant="solid" disabled={isEntityView} icon={dropdownEntityIcon}>
          {dropdownEntityLabel ?? t('xinjianfenxi')}
          <DownOutlined style={{ marginLeft: 'auto', fontSize: 10 }} />
        </Button>
      );
      // In an entity view the menu is left out altogether, and the Tooltip takes its place to give
      // the reason.
      buttons.push(
        isEntityView ? (
          <Tooltip key="newEntityDropdown" title={why}>
            {choice}
          </Tooltip>
        ) : (
          <ChoiceMenu key="newEntityDropdown" placement="bottomLeft" menu={{ items: dropdownEntityItems }}>
            {choice}
          </ChoiceMenu>
        ),
      );
    } else if (canAddEntity && onAddEntity && addEntityLabel) {
      buttons.push(
        <Tooltip key="newEntity" title={why}>
          <Button
            color="primary"
            variant="solid"
            disabled={isEntityView}
            icon={addEntityIcon}
            onClick={({ detail }) => detail < 2 && onAddEntity()} // a double click wants one
          >
            {addEntityLabel}
          </Button>
        </Tooltip>,
      );
    }
    return buttons;
  }, [
    canAddFolder,
    canAddEntity,
    isEntityView,
    onAddFolder,
    onAddEntity,
    addEntityLabel,
    addEntityIcon,
    dropdownEntityItems,
    dropdownEntityLabel,
    dropdownEntityIcon,
    t,
  ]);
}

/** The picture of a node: folders look alike everywhere, entities as their page says. */
export const makeStandardNodeIcon = (entityIcon: (node: ResourceNode) => ReactNode) => (node: ResourceNode) =>
  isFolder(node) ? <SvgAssFolder /> : entityIcon(node);

/** How many folders and entities lie below a node, at all depths. */
export function useResourceStats(node: ResourceNode | undefined) {
  return useMemo(() => {
    const stats = { folders: 0, entities: 0 };
    // The node itself isn't counted, and a missing children list ends the descent. A folder with
    // one entity and a subfolder of two entities gives 1 folder and 3 entities.
    const count = (nodes: ResourceNode[] = []) => {
      for (const child of nodes) {
        stats[isFolder(child) ? 'folders' : 'entities'] += 1;
        count(child.children);
      }
    };
    count(node?.children);
    return stats;
  }, [node]);
}

/** The line below a folder's title. */
export function ResourceHeaderMeta({ node }: { node?: ResourceNode }) {
  const { t } = useTranslation('components/resource');
  const { folders, entities } = useResourceStats(node);
  // The no-break space keeps the line's height until the contents are read, when counts of 0 would
  // mislead.
  return <span>{node?.isUnread ? '\u00a0' : t('neirongtongji', { folders, entities })}</span>;
}
