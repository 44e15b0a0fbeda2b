import { biDataConfigWithData } from '../../../services/datasheet';
import { httpConfig, YBI_BASE } from '../../core/service';
import { getShareUID } from '../../core/shareIdentity';
import { storage } from '../../core/storage';
import { describeLanguage, i18n } from '../../core/translations';

type ChartEngine = typeof import('../../../charts');

let loading: Promise<ChartEngine> | undefined;

/**
 * The chart engine, with what it needs of the page: the server, the user's token, language and dark mode. Every page that
 * shows charts calls this before the first one:
 *
 *   const { ChartFactory } = await loadChartEngine();
 */
export function loadChartEngine(): Promise<ChartEngine> {
  loading ??= load().catch((error) => {
    loading = undefined;
    throw error;
  });
  return loading;
}

async function load(): Promise<ChartEngine> {
  const [engine] = await Promise.all([
    import('../../../charts'),
    import('../../../platform/drawing').then(({ loadExtraKinds }) => loadExtraKinds()),
  ]);
  const { chartshow, LMChartFactory, setters } = engine;
  LMChartFactory.staticPath = '/static';
  setters('configApi', httpConfig.getBaseUrl() + YBI_BASE);
  setters('readToken', () => storage.get('token'));
  setters('biDataConfigWithData', (request) => biDataConfigWithData(request, getShareUID()));
  // Later changes of the language reach every engine through the page.
  chartshow.setLang(describeLanguage(i18n.language).normalizedLanguage);
  followDarkMode(engine);
  return engine;
}

function followDarkMode({ themeManager }: ChartEngine): void {
  const root = document.documentElement;
  const follow = () => themeManager.setMode(root.dataset.theme === 'dark' ? 'dark' : 'light');
  follow();
  new MutationObserver(follow).observe(root, { attributeFilter: ['data-theme'] });
}
