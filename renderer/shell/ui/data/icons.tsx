import { ApiOutlined, BranchesOutlined, CalendarOutlined, FontSizeOutlined, NumberOutlined } from '@ant-design/icons';
import type { ReactNode } from 'react';
import { SHEET, type SheetType } from '../../../contracts/data';
import { formIcon as FormIcon, SvgExcelIcon, SvgSqlIcon, VisualDataIcon } from '../icons';

const size = { width: 16, height: 16 };
const glyph = { fontSize: 16 };

const SHEET_ICONS: Record<SheetType, ReactNode> = {
  [SHEET.sql]: <SvgSqlIcon {...size} />,
  [SHEET.workbook]: <SvgExcelIcon {...size} />,
  [SHEET.composite]: <BranchesOutlined style={glyph} aria-label="heterogeneous" />,
  [SHEET.form]: <FormIcon {...size} aria-label="form" />,
  [SHEET.http]: <ApiOutlined style={glyph} />,
  [SHEET.visual]: <VisualDataIcon {...size} />,
};

/** The picture of a data sheet, by how it was made. An unknown kind has none. */
export const sheetIcon = (type: unknown): ReactNode => SHEET_ICONS[Number(type) as SheetType] ?? null;

const FIELD_ICONS: Record<number, ReactNode> = {
  1: <CalendarOutlined />,
  2: <NumberOutlined />,
  3: <FontSizeOutlined />,
};

/** The picture of a field, by the type of its values. */
export const fieldIcon = (type: unknown): ReactNode => FIELD_ICONS[Number(type)] ?? null;
