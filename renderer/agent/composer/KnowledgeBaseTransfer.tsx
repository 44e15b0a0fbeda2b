/*
 * Loads two knowledge base trees, the organisation's and the user's, and shows them as two tabs of
 * one tree transfer. Mounting and the refresh button both go through load, which reads the scopes
 * in parallel and puts both trees into state together. A counter in a ref decides whether an
 * answer still counts. Ticks travel the other way: they are reduced to plain knowledge base nodes
 * and handed to onChange, while the selection itself stays with the parent in value.
 */
import { Spin } from 'antd';
import { type CSSProperties, useCallback, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type KnowledgeTransferNode, knowledgeTreeToTransferNodes } from '../../services/agent/knowledge';
import { quietAgentApi } from '../../services/agent/quietApi';
import { DataTransfer, type TransferTab } from '../../shell/ui/transfer/DataTransfer';
import type { KnowledgeNode } from './knowledgeSelection';

interface KnowledgeBaseTransferProps {
  value?: readonly string[];
  onChange(ids: string[], nodes: KnowledgeNode[]): void;
  TreeHeight?: number;
  hideRightPanel?: boolean;
  leftStyle?: CSSProperties;
}

/**
 * Lives outside the component so that a missing value is the same array on every render.
 */
const NONE: readonly string[] = [];
const NO_SPACING: CSSProperties = { padding: 0, border: 0 };
const EMPTY = { org: [] as KnowledgeTransferNode[], user: [] as KnowledgeTransferNode[] };

/** Chooses knowledge bases out of those of the organisation and the user's own. */
export function KnowledgeBaseTransfer({
  value = NONE,
  onChange,
  TreeHeight = 320,
  hideRightPanel = true,
  leftStyle = NO_SPACING,
}: KnowledgeBaseTransferProps) {
  const { t } = useTranslation('pages/knowledgeBase');
  const [trees, setTrees] = useState(EMPTY);
  const [isLoading, setLoading] = useState(true);
  const latest = useRef(0);

  const load = useCallback(async () => {
    // Each call takes the next number, and an answer counts while its number is still the highest.
    latest.current += 1;
    const load = latest.current;
    setLoading(true);
    const read = async (scope: 'org' | 'user') =>
      knowledgeTreeToTransferNodes(
        await quietAgentApi.getKnowledgeBaseTree({ scope, capability: 'use', enabled: true }),
      );
    // One failed read rejects the pair, so both tabs become empty, even if the other scope was
    // read.
    const [org, user] = await Promise.all([read('org'), read('user')]).catch(() => [[], []]);
    // If a refresh starts load 2 while load 1 is open, the answer of load 1 ends here and leaves
    // the loading state to load 2.
    if (load !== latest.current) return;
    setTrees({ org, user });
    setLoading(false);
  }, []);
  useEffect(() => {
    void load();
    return () => {
      // Raising the number on unmount makes an open load outdated, so it sets no state afterwards.
      latest.current += 1;
    };
  }, [load]);

  const tabs = useMemo(
    (): TransferTab[] => [
      { key: 'org', label: t('enterpriseKnowledgeBase'), data: trees.org },
      { key: 'user', label: t('wodezhishiku'), data: trees.user },
    ],
    [trees, t],
  );
  // The spinner stands in just while there is nothing to list; a refresh over loaded trees keeps
  // them in view.
  if (isLoading && !trees.org.length && !trees.user.length) {
    return <Spin className="chat-sdk-picker-loading" style={{ height: TreeHeight }} />;
  }
  return (
    <DataTransfer
      value={value as string[]}
      tabs={tabs}
      config={{
        enableTabs: true,
        mode: 'tree',
        checkStrictly: false,
        showSelectAll: true,
        hideRightPanel,
        leftTitle: t('zhishiku'),
      }}
      TreeHeight={TreeHeight}
      leftStyle={leftStyle}
      refreshLoading={isLoading}
      onRefresh={() => void load()}
      onChange={(_keys, ticked) => {
        // Ticked entries of other types are dropped. Ids become strings and serve as keys too: an
        // id of 12 gives id and key '12', and a node without an id uses its key.
        const nodes = ticked
          .filter(({ type }) => type === 'knowledge_base')
          .map((node): KnowledgeNode => {
            const id = String(node.id ?? node.key);
            return { id, key: id, title: String(node.title ?? id), type: 'knowledge_base' };
          });
        onChange(
          nodes.map(({ id }) => id),
          nodes,
        );
      }}
    />
  );
}
