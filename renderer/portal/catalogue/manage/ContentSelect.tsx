/*
 * Offers the published records as a tree, narrowed to one kind when a type is given, and hands its
 * caller only the key of the chosen one.
 */
import { TreeSelect } from 'antd';
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { EntryType } from '../../../services/portal';
import { type Published, usePublisherTree } from './published';

interface ContentSelectProps {
  published: Published;
  /** Only content of this kind suits. */
  type?: EntryType;
  id?: string;
  value?: string;
  onChange?(key: string | undefined): void;
  /** Of content that is not published any more. */
  name?: string;
}

/** One published report or form. */
export function ContentSelect({ published, type, value, name, ...select }: ContentSelectProps) {
  const { t } = useTranslation(['pages/dataPortalManagement', 'common']);
  const { records, loading, hasFailed, reload } = published;
  const suiting = useMemo(() => records.filter(({ entryType }) => !type || entryType === type), [records, type]);
  const tree = usePublisherTree(suiting);
  // Looked up in all records, not just the suiting ones, so a value of another kind keeps its
  // label. Without a record the label falls back to the name that was passed in, and then to the
  // bare key.
  const known = records.find(({ key }) => key === value);
  return (
    <TreeSelect
      {...select}
      labelInValue
      value={
        value
          ? { value, label: known ? `${known.user ?? t('weizhiyonghu')} / ${known.name}` : (name ?? value) }
          : undefined
      }
      onChange={(choice?: { value: string; label: string }) => select.onChange?.(choice?.value)}
      allowClear
      treeLine
      treeDefaultExpandAll
      treeExpandAction="click"
      treeNodeLabelProp="label"
      showSearch={{ treeNodeFilterProp: 'title' }}
      placeholder={t('common:qingxuanze')}
      loading={loading}
      treeData={tree}
      onOpenChange={(isOpen) => {
        // A failed load is tried again when the list is opened; there is no separate retry button
        // here.
        if (isOpen && hasFailed) void reload();
      }}
    />
  );
}
