import { BellOutlined, FormOutlined, HomeOutlined, LinkOutlined } from '@ant-design/icons';
import type { ReactNode } from 'react';
import { SvgAssFolder, SvgAssReport, SvgSheetReport } from '../../shell/ui/icons';
import { isFolder, type ResourceNode, ROOT_KEY } from '../../shell/ui/resource/resourceNode';

const SIZE = { width: 16, height: 16 };

/** 1 analysis, 2 spreadsheet report, 3 form, 4 outside address, 5 messages. Others look like analyses. */
export function entryIcon(type: unknown): ReactNode {
  if (type === 2) return <SvgSheetReport {...SIZE} />;
  if (type === 3) return <FormOutlined />;
  if (type === 4) return <LinkOutlined />;
  return type === 5 ? <BellOutlined /> : <SvgAssReport />;
}

export function nodeIcon(node: ResourceNode): ReactNode {
  if (node.key === ROOT_KEY) return <HomeOutlined style={{ color: 'var(--ant-color-primary)' }} />;
  return isFolder(node) ? <SvgAssFolder /> : entryIcon(node.entryType);
}
