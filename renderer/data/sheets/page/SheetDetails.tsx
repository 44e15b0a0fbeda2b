/*
 * Shows a button that opens a popover with the kind, source, row count, last change, creator and
 * note of a sheet. Most of it comes from the sheet passed in; the connection's name and the row
 * count are loaded separately, with keys that are set only while the popover is open.
 */
import { InfoCircleOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useState } from 'react';
import { useTranslation } from 'react-i18next';
import { type DataAssetTable, SHEET } from '../../../contracts/data';
import type { Id } from '../../../contracts/widget';
import { getDataAssetTableData } from '../../../services/datasheet';
import { getDatasource } from '../../../services/datasource';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { DetailPopover } from '../../../shell/ui/table/DetailPopover';

interface SheetDetailsProps {
  sheet: DataAssetTable & { creator?: string };
}

/**
 * Asks for a single preview row and takes the total that comes with it, so the rows themselves
 * need not be fetched to count them.
 */
const countRows = async (id: Id) => {
  const request = { type: 'sheet', data_sheet: id, preview_rows: 1 } as const;
  return (await getDataAssetTableData(request, { skipErrorMessage: true })).total_count;
};

/** The facts about a sheet, behind a button. */
export function SheetDetails({ sheet }: SheetDetailsProps) {
  const { t } = useTranslation(['pages/dataAsset', 'pages/dataApplication']);
  const [isOpen, setOpen] = useState(false);
  const { source_config: source, type, update_time, creator, note } = sheet;
  // Only a database source names a connection by id, so the list is not needed for other sheets.
  const connections = useLoaded(isOpen && source?.type === 'db' ? 'connections' : undefined, getDatasource).value;
  const rows = useLoaded(isOpen ? sheet.id : undefined, countRows).value;
  // Ids are compared as text, so 5 and '5' match. A workbook reads like 'a.xlsx / Q1'; if one part
  // is missing, the other stands without the slash.
  const sourceText = () => {
    if (source?.type === 'db') return connections?.find(({ id }) => String(id) === String(source.data_source))?.name;
    return source?.type === 'excel' ? [source.filename, source.sheet_name].filter(Boolean).join(' / ') : undefined;
  };
  // A type code outside SHEET has no kind to translate, so the code itself is shown.
  const isKnown = Object.values(SHEET).some((code) => code === type);
  return (
    <DetailPopover
      title={sheet.name}
      open={isOpen}
      onOpenChange={setOpen}
      allowCloseOnOutside
      wrapValue
      emptyText="-"
      items={[
        { key: 'kind', label: t('list.kind'), value: isKnown ? t(`kinds.${type}`) : type },
        { key: 'source', label: t('details.source'), value: sourceText() },
        { key: 'rows', label: t('details.rows'), value: rows },
        { key: 'changed', label: t('list.changed'), value: formatTime(update_time) || undefined },
        { key: 'creator', label: t('details.creator'), value: creator },
        { key: 'note', label: t('list.note'), value: note || undefined },
      ]}
    >
      <Button icon={<InfoCircleOutlined />}>{t('pages/dataApplication:shujujixiangqing')}</Button>
    </DetailPopover>
  );
}
