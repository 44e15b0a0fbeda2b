/*
 * Draws the header buttons of one sheet: export, details, processing and edit. Which of them
 * appear depends on the callbacks and the flag passed in, so the caller decides on rights and
 * nothing is checked again here.
 */
import { DownloadOutlined, EditOutlined, ToolOutlined } from '@ant-design/icons';
import { Button } from 'antd';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import type { DataAssetTable } from '../../../contracts/data';
import { useSingleRun } from '../../../shell/ui/hooks/useSingleRun';
import { sheetEditors } from '../editors';
import { SheetDetails } from './SheetDetails';

interface SheetButtonsProps {
  sheet: DataAssetTable;
  /** Each is absent where the user may not do it. */
  onExport?(): Promise<void>;
  onEdit?(): void;
  canProcess: boolean;
}

/** What can be done with the data sheet that is shown. */
export function SheetButtons({ sheet, onExport, onEdit, canProcess }: SheetButtonsProps) {
  const { t } = useTranslation(['pages/dataApplication', 'pages/dataAsset']);
  const navigate = useNavigate();
  // Hooks must run on every render, so this one is set up even without an export; the optional
  // call then does nothing.
  const [isExporting, runExport] = useSingleRun(async () => onExport?.());
  // The processing editor may be absent, so its button needs both this entry and canProcess.
  const { processing } = sheetEditors;
  return (
    <>
      {onExport && (
        <Button icon={<DownloadOutlined />} loading={isExporting} onClick={() => void runExport()}>
          {t('daochu')}
        </Button>
      )}
      <SheetDetails sheet={sheet} />
      {canProcess && processing && (
        <Button icon={<ToolOutlined />} onClick={() => void navigate(processing(sheet.id))}>
          {t('shujujiagong')}
        </Button>
      )}
      {onEdit && (
        <Button type="primary" icon={<EditOutlined />} onClick={onEdit}>
          {t('pages/dataAsset:bianji')}
        </Button>
      )}
    </>
  );
}
