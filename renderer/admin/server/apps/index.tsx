/*
 * Shows the applications as cards that can be searched and paged. The whole list is loaded once;
 * searching, sorting and cutting it into pages then happen here without further requests. The
 * search text and the page number are the only state, and each card also marks an authorisation
 * that ends soon by this device's settings.
 */
import { AppstoreOutlined } from '@ant-design/icons';
import { Pagination } from 'antd';
import { memo, useMemo, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { getAppList } from '../../../shell/core/applications';
import { LoadingPage } from '../../../shell/core/pages/LoadingPage';
import { LoadFailed } from '../../../shell/ui/feedback/LoadFailed';
import { useLoaded } from '../../../shell/ui/hooks/useLoaded';
import { formatTime } from '../../../shell/ui/list/formatTime';
import { SearchFilter } from '../../../shell/ui/list/SearchFilter';
import { StatusTag } from '../../../shell/ui/list/StatusTag';
import { PageContainer } from '../../../shell/ui/page/PageContainer';
import { inConsole } from '../frame/inConsole';
import { endsSoon, getExpireSettings } from './expire';
import { InfoCardList } from './InfoCardList';
import './apps.css';

/**
 * One request with a very large page, because a search or a sort over a single page of the server
 * would miss the rest.
 */
const ALL = { p: 1, count: 100_000 };
const PAGE_SIZE = 48;
/**
 * Also read by the first page of the console, for its figures.
 */
export const readApps = async () => (await getAppList(ALL)).results;

/** The outside applications that flows can use, and how long each may be used. */
function IntegrationApps() {
  const { t } = useTranslation(['pages/administeredManage', 'common']);
  const { value: apps, hasFailed, reload } = useLoaded('apps', readApps);
  // Read once per mount, since it goes to the storage and may write the defaults there. Later
  // changes show when the page is opened again.
  const settings = useMemo(getExpireSettings, []);
  const [search, setSearch] = useState('');
  const [page, setPage] = useState(1);
  // An empty search gives an empty string, which every text includes, so all applications stay.
  const wanted = search.trim().toLowerCase();
  // Installed applications come first: with `one` not installed and `other` installed the result
  // is 1 - 0 = 1, which puts `other` ahead. The sort is stable, so the server's order holds within
  // both groups, and it works on the copy made by `filter`, not on the loaded list.
  const found = useMemo(
    () =>
      (apps ?? [])
        .filter(({ label, description = '' }) => `${label} ${description}`.toLowerCase().includes(wanted))
        .sort((one, other) => Number(Boolean(other.installed)) - Number(Boolean(one.installed))),
    [apps, wanted],
  );
  return (
    <PageContainer title={t('app.title')}>
      {!apps && !hasFailed && <LoadingPage />}
      {hasFailed && <LoadFailed onRetry={reload} />}
      {apps && (
        <div className="yqt-server-apps">
          <SearchFilter
            placeholder={t('common:sousuo')}
            onSearch={(text) => {
              // A new search goes back to the first page. Left on page 3, a search with 10 hits
              // would show the slice from 96 to 144, which is empty.
              setSearch(text);
              setPage(1);
            }}
          />
          <InfoCardList
            items={found.slice((page - 1) * PAGE_SIZE, page * PAGE_SIZE)}
            renderItem={({ label, description, installed, expire_time }) => ({
              title: (
                <>
                  <AppstoreOutlined /> {label}
                </>
              ),
              extra: (
                <StatusTag type={installed ? 'success' : undefined}>{t(`app.installed_${!!installed}`)}</StatusTag>
              ),
              children: (
                <>
                  <p>{description}</p>
                  {expire_time && (
                    <StatusTag type={endsSoon(expire_time, settings) ? 'warning' : undefined}>
                      {t('app.until', { time: formatTime(expire_time).slice(0, 10) })}
                    </StatusTag>
                  )}
                </>
              ),
            })}
          />
          <Pagination
            align="end"
            hideOnSinglePage
            showSizeChanger={false}
            current={page}
            pageSize={PAGE_SIZE}
            total={found.length}
            onChange={setPage}
          />
        </div>
      )}
    </PageContainer>
  );
}
export default memo(inConsole(IntegrationApps));
