import { Button, Drawer, Empty, Pagination, Spin } from 'antd';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { useTranslation } from 'react-i18next';
import { quietAgentApi } from '../../../services/agent/quietApi';
import { useMessage } from '../../../shell/ui/feedback/ContextHolderProvier';
import { StatusTag } from '../../../shell/ui/list/StatusTag';
import { ASSET_PAGE_SIZE, AssetPages, type ShownAsset } from './AssetPages';
import { type DocumentRow, VISION_TEXTS, VISION_TONES } from './documents';

const POLL_MS = 3000;

interface AssetsDrawerProps {
  /** The drawer is open while there is one. */
  document?: DocumentRow;
  canEdit: boolean;
  onAnalysed(): void;
  onClose(): void;
}

/** The pictures in a document, and what the vision model sees in them. They are kept as long as the tab shows. */
export function AssetsDrawer({ document, canEdit, onAnalysed, onClose }: AssetsDrawerProps) {
  const { t } = useTranslation('pages/knowledgeBase');
  const message = useMessage();
  const [pages, setPages] = useState<AssetPages>();
  useEffect(() => {
    const own = new AssetPages(quietAgentApi, () => new Promise((resolve) => setTimeout(resolve, POLL_MS)));
    setPages(own);
    return () => own.close();
  }, []);
  const id = document?.id;
  useEffect(() => {
    if (id !== undefined) void pages?.show(id);
  }, [pages, id]);

  async function analyse(asset: ShownAsset): Promise<void> {
    const isUnderstood = await pages?.analyse(asset);
    if (isUnderstood === undefined) return;
    if (!isUnderstood) return void message.error(t('assetAnalysisFailed'));
    message.success(t('assetAnalysisCompleted'));
    onAnalysed();
  }
  return (
    <Drawer open={document !== undefined} size={760} title={document?.name} onClose={onClose}>
      {pages && document && <Assets pages={pages} canEdit={canEdit} onAnalyse={(asset) => void analyse(asset)} />}
    </Drawer>
  );
}

interface AssetsProps {
  pages: AssetPages;
  canEdit: boolean;
  onAnalyse(asset: ShownAsset): void;
}

function Assets({ pages, canEdit, onAnalyse }: AssetsProps) {
  const { t } = useTranslation('pages/knowledgeBase');
  const { document, page, records, total, isLoading, analysing } = useSyncExternalStore(
    pages.subscribe,
    pages.getSnapshot,
  );
  return (
    <Spin spinning={isLoading}>
      {!isLoading && !records.length && <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('assets.none')} />}
      <ul className="yqt-knowledge-assets">
        {records.map((asset) => {
          const text = VISION_TEXTS[asset.status ?? ''];
          return (
            <li key={asset.id}>
              {asset.previewUrl ? <img src={asset.previewUrl} alt={asset.description || asset.name} /> : <i />}
              <header>
                <strong>{asset.name}</strong>
                <StatusTag type={VISION_TONES[asset.status ?? '']}>{text ? t(text) : asset.status}</StatusTag>
              </header>
              <p className={asset.error_message ? 'yqt-knowledge-reason' : undefined}>
                {asset.error_message || asset.description}
              </p>
              {canEdit && (
                <Button
                  size="small"
                  loading={analysing === asset.id}
                  disabled={analysing !== undefined}
                  onClick={() => onAnalyse(asset)}
                >
                  {t('assets.analyse')}
                </Button>
              )}
            </li>
          );
        })}
      </ul>
      {total > ASSET_PAGE_SIZE && (
        <Pagination
          size="small"
          align="end"
          current={page}
          pageSize={ASSET_PAGE_SIZE}
          total={total}
          showSizeChanger={false}
          onChange={(next) => document !== undefined && void pages.show(document, next)}
        />
      )}
    </Spin>
  );
}
