import { biDataConfigWithData } from '../../../services/datasheet';
import { loadOnce } from '../../core/loadOnce';
import { getPageServer } from '../../core/serverAddress';
import { httpConfig, YBI_BASE } from '../../core/service';
import { getShareUID } from '../../core/shareIdentity';
import { storage } from '../../core/storage';
import { describeLanguage, i18n } from '../../core/translations';

type ChartEngine = typeof import('../../../charts');

/**
 * The chart engine, with what it needs of the page: the server, the user's token, language and dark mode. Every page that
 * shows charts calls this before the first one:
 *
 *   const { ChartFactory } = await loadChartEngine();
 */
export const loadChartEngine = loadOnce(async () => {
  const [engine] = await Promise.all([
    import('../../../charts'),
    import('../../../platform/drawing').then(({ loadExtraKinds }) => loadExtraKinds()),
  ]);
  const { chartshow, LMChartFactory, setters } = engine;
  LMChartFactory.staticPath = '/static';
  setters('configApi', httpConfig.getBaseUrl() + YBI_BASE);
  setters('serverAddress', getPageServer()?.url);
  setters('readToken', () => storage.get('token'));
  setters('readShareUid', getShareUID);
  setters('biDataConfigWithData', (request) => biDataConfigWithData(request, getShareUID()));
  // Later changes of the language reach every engine through the page.
  chartshow.setLang(describeLanguage(i18n.language).normalizedLanguage);
  followDarkMode(engine);
  return engine;
});

/**
 * Dashboards, with the charts in them:
 *
 *   const { LMDashboard, readSetting } = await loadDashboardEngine();
 *   const config = readSetting(report.setting);
 *   const dashboard = LMDashboard.create(element, { ...config, reportType: report.type }, { options });
 *   await dashboard.updateData(config.data.dataConfig);
 */
export const loadDashboardEngine = loadOnce(async () => {
  const [dashboards] = await Promise.all([import('../../../dashboard'), loadChartEngine()]);
  // For the scripts of authors.
  Object.assign(window, { LMDashboard: dashboards.LMDashboard });
  return dashboards;
});

function followDarkMode({ themeManager }: ChartEngine): void {
  const root = document.documentElement;
  const follow = () => themeManager.setMode(root.dataset.theme === 'dark' ? 'dark' : 'light');
  follow();
  new MutationObserver(follow).observe(root, { attributeFilter: ['data-theme'] });
}
