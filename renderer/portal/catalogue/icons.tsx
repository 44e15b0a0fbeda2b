/*
 * Chooses the icon of a node in the catalogue: the root gets a house, a folder its own picture,
 * and any other node goes by the type of its entry.
 */
import { BellOutlined, FormOutlined, HomeOutlined, LinkOutlined } from '@ant-design/icons';
import type { ReactNode } from 'react';
import { SvgAssFolder, SvgAssReport, SvgSheetReport } from '../../shell/ui/icons';
import { isFolder, type ResourceNode, ROOT_KEY } from '../../shell/ui/resource/resourceNode';

const SIZE = { width: 16, height: 16 };
/**
 * Icons of Ant Design scale with the size of the font, so they take no width and height.
 */
const OUTLINED = { style: { fontSize: 16 } };

/** 1 analysis, 2 spreadsheet report, 3 form, 4 outside address, 5 messages. Others look like analyses. */
export function entryIcon(type: unknown): ReactNode {
  // Compared strictly: a type that comes as the text "2" gets the icon of an analysis.
  if (type === 2) return <SvgSheetReport {...SIZE} />;
  if (type === 3) return <FormOutlined {...OUTLINED} />;
  if (type === 4) return <LinkOutlined {...OUTLINED} />;
  return type === 5 ? <BellOutlined {...OUTLINED} /> : <SvgAssReport />;
}

export function nodeIcon(node: ResourceNode): ReactNode {
  // The root is checked first, so it gets its house whatever `isFolder` says of it.
  if (node.key === ROOT_KEY) return <HomeOutlined style={{ fontSize: 16, color: 'var(--ant-color-primary)' }} />;
  return isFolder(node) ? <SvgAssFolder /> : entryIcon(node.entryType);
}
