/*
 * Holds the icons and colours a knowledge base can have, and draws its icon from them. The keys of
 * the icon table are the names that get stored, so renaming one turns bases that use it back to
 * the book.
 */
import {
  BankOutlined,
  BookOutlined,
  BulbOutlined,
  FileTextOutlined,
  GlobalOutlined,
  HeartOutlined,
  RocketOutlined,
  SafetyOutlined,
  ShopOutlined,
  TeamOutlined,
  ToolOutlined,
  TruckOutlined,
} from '@ant-design/icons';
import type { ComponentType, CSSProperties } from 'react';

type Icon = ComponentType<{ style?: CSSProperties }>;

export const ICON_PRESETS: Record<string, Icon> = {
  book: BookOutlined,
  file: FileTextOutlined,
  tool: ToolOutlined,
  bulb: BulbOutlined,
  team: TeamOutlined,
  bank: BankOutlined,
  shop: ShopOutlined,
  truck: TruckOutlined,
  safety: SafetyOutlined,
  heart: HeartOutlined,
  rocket: RocketOutlined,
  global: GlobalOutlined,
};

export const COLOR_PRESETS = [
  '#1677ff',
  '#13a8a8',
  '#389e0d',
  '#d48806',
  '#fa8c16',
  '#cf1322',
  '#c41d7f',
  '#722ed1',
  '#595959',
];

interface BaseIconProps {
  icon?: unknown;
  color?: unknown;
}

/** The picture of a knowledge base. */
export function BaseIcon({ icon, color }: BaseIconProps) {
  // A missing icon becomes the text 'undefined', which is no key here, so the book is shown.
  const Icon = ICON_PRESETS[String(icon)] ?? BookOutlined;
  return <Icon style={{ color: String(color || COLOR_PRESETS[0]) }} />;
}
