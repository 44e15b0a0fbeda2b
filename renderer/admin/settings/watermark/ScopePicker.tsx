/*
 * Shows how many folders, sheets and users are chosen and opens a dialog with one tab for each of
 * the three trees. The trees are turned into transfer nodes in which only the kind that counts for
 * a tab can be ticked. Ticks gather in pending and reach the owner through onChange only when the
 * dialog is confirmed. The owner keeps one flat list of keys for all the tabs, which works because
 * each tree builds its keys with a beginning of its own.
 */
import { FolderOutlined, HomeOutlined, UserOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { type ReactNode, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { sheetIcon } from '../../../shell/ui/data/icons';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { useBasicModal } from '../../../shell/ui/dialog/useBasicModal';
import { formIcon as FormIcon, SvgAssReport, SvgSheetReport } from '../../../shell/ui/icons';
import type { TransferNode } from '../../../shell/ui/transfer/choice';
import { DataTransfer } from '../../../shell/ui/transfer/DataTransfer';
import { type ScopeNode, type ScopeTrees, scopeOf } from './scope';

const size = { width: 16, height: 16 };

/**
 * What passes the first four tests is a portal entry: kind 2 and kind 3 have icons of their own,
 * and any other kind, also a missing one, gets the last icon.
 */
function iconOf({ nodeType, kind }: ScopeNode): ReactNode {
  if (nodeType === 'all') return <HomeOutlined />;
  if (nodeType === 'folder') return <FolderOutlined />;
  if (nodeType === 'user') return <UserOutlined />;
  // Any kind but 2 is drawn as 1, also when it is missing.
  if (nodeType === 'table') return sheetIcon(kind === 2 ? kind : 1);
  return kind === 2 ? <SvgSheetReport {...size} /> : kind === 3 ? <FormIcon {...size} /> : <SvgAssReport {...size} />;
}

/**
 * Nodes of another type than bound stay visible to give the tree its shape, but can't be ticked.
 * The type is handed down unchanged, so a report inside a folder is barred just like the root.
 */
const toChoices = (nodes: readonly ScopeNode[], bound: ScopeNode['nodeType']): TransferNode[] =>
  nodes.map((node) => ({
    key: node.key,
    name: node.title,
    label: (
      <span className="yqt-watermark-node">
        {iconOf(node)} {node.title}
      </span>
    ),
    disableCheckbox: node.nodeType !== bound,
    children: node.children && toChoices(node.children, bound),
  }));

interface ScopePickerProps {
  trees: ScopeTrees;
  /** The ticked keys of all three trees. */
  value: string[];
  disabled: boolean;
  onChange(keys: string[]): void;
}

/** Says where the watermark applies, and lets the user choose that. */
export function ScopePicker({ trees, value, disabled, onChange }: ScopePickerProps) {
  const { t } = useTranslation('pages/watermark');
  // The draft of the open dialog; until it is confirmed, value stays untouched.
  const [pending, setPending] = useState(value);
  const { show, modalProps } = useBasicModal({ onOk: () => onChange(pending) });
  // Walks the trees again only when they or the language change, not on each tick.
  const tabs = useMemo(
    () => [
      { key: 'enterprise', label: t('tabs.enterprise'), data: toChoices(trees.portal, 'folder') },
      { key: 'dataCenter', label: t('tabs.dataCenter'), data: toChoices(trees.sheets, 'table') },
      { key: 'workUser', label: t('tabs.workUser'), data: toChoices(trees.users, 'user') },
    ],
    [trees, t],
  );
  // Counts ids and not keys, so a key of a grouping node adds nothing. No stored scope is passed,
  // so folders and sheets outside the trees are not in these numbers.
  const { portal_ids, sheet_ids, user_ids } = scopeOf(value, trees);
  return (
    <div className="yqt-watermark-scope">
      <span>{t('chosen', { folders: portal_ids.length, sheets: sheet_ids.length, users: user_ids.length })}</span>
      <Button
        disabled={disabled}
        onClick={() => {
          // useState takes value only at the first render. Without this line the dialog would open
          // with an abandoned draft, or miss ticks set from outside.
          setPending(value);
          show();
        }}
      >
        {t('chooseScope')}
      </Button>
      <BasicModal title={t('scope')} width={760} {...modalProps}>
        <DataTransfer
          tabs={tabs}
          value={pending}
          onChange={(keys) => setPending(keys.map(String))}
          config={{ enableTabs: true, checkStrictly: true, showSelectAll: true }}
        />
      </BasicModal>
    </div>
  );
}
