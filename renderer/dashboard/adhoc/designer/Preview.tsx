/*
 * Shows the setting as it stands in memory by wrapping it in a record and handing that to the
 * viewer inside a modal.
 */
import { useMemo } from 'react';
import { useTranslation } from 'react-i18next';
import type { AdHocSetting } from '../../../contracts/workspace';
import { BasicModal } from '../../../shell/ui/dialog/BasicModal';
import { Viewer } from '../../../shell/ui/Viewer';

interface PreviewProps {
  setting: AdHocSetting;
  isPhone: boolean;
  onClose(): void;
}

const ANALYSIS = 3;
/**
 * In a window 800px high, 80vh gives 640px; from 1055px on, the height stays at 844px.
 */
const PHONE = { width: 423, height: 'min(80vh, 844px)' };

/** The page in front as readers will see it, before anybody has saved it. */
export function Preview({ setting, isPhone, onClose }: PreviewProps) {
  const { t } = useTranslation('common');
  const { activePageId } = setting.workspace;
  // Keeps its identity until the setting changes, so other renders hand the viewer the same
  // record.
  const record = useMemo(() => ({ type: ANALYSIS, name: '', setting }), [setting]);
  return (
    <BasicModal
      open
      title={t('editor.preview')}
      width={isPhone ? PHONE.width : '92vw'}
      bodyStyle={{ height: isPhone ? PHONE.height : '82vh', padding: 0 }}
      showFooter={false}
      maskClosable
      onCancel={onClose}
    >
      <Viewer kind="adHoc" id={activePageId} record={record} pageId={activePageId} isPhone={isPhone} />
    </BasicModal>
  );
}
