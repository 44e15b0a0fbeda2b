/*
 * Shows the catalogue of services in a drawer, with a menu, a search and a scrolling area. The
 * visible routes become sections, from which the cards, the search results and the user's own
 * lists are derived. Menu and scroll position drive each other: choosing an entry scrolls to its
 * section, and scrolling by hand marks the nearest section. The ref scrollsItself keeps the first
 * from setting off the second. Favourites live on the server, visits in the local storage.
 */
import { Drawer, Empty, Input } from 'antd';
import { type ReactNode, useEffect, useMemo, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { useNavigate } from 'react-router';
import { getFavoriteModules, setFavoriteModule, unFavoriteModule } from '../../../services/frame';
import { useVisibleRouters } from '../../core/visibleRoutes';
import { useMessage } from '../feedback/ContextHolderProvier';
import { ServiceCard } from './ServiceCard';
import { catalogueOf, getVisits, rememberVisit, type Service } from './services';
import '../plainButtons.css';
import './catalog.css';

interface ServiceCatalogPanelProps {
  open: boolean;
  onClose(): void;
  /** Pictures for services whose routes bring none. */
  iconOf?(service: Service): ReactNode;
}

/** The two entries of the menu that are no sections: the user's own services, and all of them. */
const OWN = '11';
/**
 * Sections have the keys "1" to "9", so neither of these two can clash with one.
 */
const ALL = '22';
const REFERENCE_LINE = 20;

/** All pages that the user may open, with favourites and the ones opened last. */
export function ServiceCatalogPanel({ open, onClose, iconOf }: ServiceCatalogPanelProps) {
  // The drawer drops its content when hidden, so each opening starts with an empty search and the
  // first section, and reads favourites and visits afresh.
  const { t } = useTranslation('components/serviceCatalog');
  return (
    <Drawer open={open} onClose={onClose} placement="left" size={760} title={t('quanbufuwu')} destroyOnHidden>
      <Catalogue onClose={onClose} iconOf={iconOf} />
    </Drawer>
  );
}

function Catalogue({ onClose, iconOf }: Omit<ServiceCatalogPanelProps, 'open'>) {
  const { t } = useTranslation('components/serviceCatalog');
  const { t: tRouter } = useTranslation('router');
  const { visibleRouters } = useVisibleRouters();
  const message = useMessage();
  const navigate = useNavigate();
  const sections = useMemo(() => catalogueOf(visibleRouters, tRouter), [visibleRouters, tRouter]);
  const services = useMemo(() => sections.flatMap(({ children }) => children), [sections]);
  const [favourites, setFavourites] = useState<string[]>([]);
  const [visits, setVisits] = useState(getVisits);
  const [menuKey, setMenuKey] = useState('1');
  const [search, setSearch] = useState('');
  const area = useRef<HTMLDivElement>(null);
  // A ref, because the scroll handler must see a change at once and no rendering depends on it.
  const scrollsItself = useRef(false);

  async function loadFavourites(): Promise<void> {
    try {
      const { value } = await getFavoriteModules();
      // Any other answer leaves the present list as it is, since the code below relies on an
      // array.
      if (Array.isArray(value)) setFavourites(value);
    } catch (error) {
      console.error(error);
    }
  }
  useEffect(() => void loadFavourites(), []);

  // The server comes first, so a refused change leaves the star as it was. The list is then
  // adapted locally and read again. That reading catches its own errors, so its failure can't be
  // reported as a failed change.
  async function changeFavourite({ n_code, title }: Service, isFavourite: boolean): Promise<void> {
    try {
      await (isFavourite ? setFavoriteModule : unFavoriteModule)({ module: n_code, module_name: title });
      message.success(t(isFavourite ? 'shoucangchenggong' : 'quxiaoshoucangchenggong'));
      // Taking the code out before adding it prevents duplicates: adding b to [a, b] gives [a, b].
      setFavourites((codes) => [...codes.filter((code) => code !== n_code), ...(isFavourite ? [n_code] : [])]);
      await loadFavourites();
    } catch (error) {
      console.error(error);
      message.error(t(isFavourite ? 'shoucangshibai' : 'quxiaoshoucangshibai'));
    }
  }

  function openService({ url, n_code }: Service): void {
    setVisits(rememberVisit(n_code));
    void navigate(url);
    onClose();
  }

  /** How far a section's title lies below the top of the area; undefined for one that isn't shown. */
  function topOf(key: string): number | undefined {
    const box = area.current;
    // The prefix is needed because a selector such as #1 is invalid: an identifier can't begin
    // with a digit.
    const title = box?.querySelector(`#service-section-${key}`);
    return box && title ? title.getBoundingClientRect().top - box.getBoundingClientRect().top : undefined;
  }

  function choose(key: string): void {
    // "All" leads to the top of the area, where the first section is the current one.
    setMenuKey(key === ALL ? '1' : key);
    setSearch(''); // what was chosen must not stay hidden
    if (key === OWN) return;
    // Waits for the next frame, so that the sections hidden by the search or by the user's own
    // lists are in the page and can be measured.
    requestAnimationFrame(() => {
      const box = area.current;
      if (!box) return;
      // topOf measures from the visible top, so the scrolled part is added: scrolled by 300 with
      // the title 120 below the top gives 420. A section that isn't shown leaves the position as
      // it is.
      const wantedTop = key === ALL ? 0 : box.scrollTop + (topOf(key) ?? 0);
      // The last sections may be too short to reach the top. With 1000 pixels of content in an
      // area of 600, the furthest position is 400, and a wanted 700 becomes 400.
      const top = Math.min(wantedTop, box.scrollHeight - box.clientHeight);
      scrollsItself.current = Math.abs(top - box.scrollTop) >= 1; // else no end of it would be told
      box.scrollTo({ top, behavior: 'smooth' });
    });
  }

  /** The section whose title is nearest to the top is the current one. */
  function followScroll(): void {
    // A smooth scroll passes other sections on its way, which would otherwise take the mark from
    // the chosen entry.
    if (scrollsItself.current) return;
    const distances = sections.flatMap(({ key }) => {
      const top = topOf(key);
      // A title 20 pixels below the top counts as distance 0. Titles at -150 and 90 have the
      // distances 170 and 70, so the second becomes current.
      return top === undefined ? [] : [{ key, distance: Math.abs(top - REFERENCE_LINE) }];
    });
    // The first entry is the starting value, so that an empty list, as after a search without
    // results, gives undefined instead of throwing. On a tie the earlier section stays.
    const nearest = distances.reduce((best, one) => (one.distance < best.distance ? one : best), distances[0]!);
    if (nearest) setMenuKey(nearest.key);
  }

  // The address serves as key because pages may share an n_code, which comes from a permission;
  // such pages are also starred together.
  const cards = (list: Service[]) =>
    list.map((service) => (
      <ServiceCard
        key={service.url}
        service={service}
        icon={service.icon ?? iconOf?.(service)}
        isFavourite={favourites.includes(service.n_code)}
        onOpen={() => openService(service)}
        onFavouriteChange={(isFavourite) => void changeFavourite(service, isFavourite)}
      />
    ));
  const wanted = search.trim().toLowerCase();
  // Empty text is part of every title, so without a search all services pass.
  const isWanted = ({ title }: Service) => title.toLowerCase().includes(wanted);
  const found = sections
    .map((section) => ({ ...section, children: section.children.filter(isWanted) }))
    .filter(({ children }) => children.length > 0);
  // Keeps the order of the codes, newest visit first, and drops those whose service the user no
  // longer sees.
  const ofCodes = (codes: string[]) =>
    codes.map((code) => services.find(({ n_code }) => n_code === code)).filter((service) => service !== undefined);
  const own = [
    { title: t('wodeshoucang'), list: services.filter(({ n_code }) => favourites.includes(n_code)) },
    { title: t('zuijinfangwen'), list: ofCodes(visits) },
  ];
  const entries = [
    { key: OWN, title: t('wodefuwu') },
    { key: ALL, title: t('quanbufuwu') },
    ...sections.map(({ key, title }) => ({ key, title })),
  ];

  return (
    <div className="yqt-catalog yqt-plain-buttons">
      <nav>
        {entries.map(({ key, title }) => (
          <button key={key} type="button" aria-current={key === menuKey || undefined} onClick={() => choose(key)}>
            {title}
          </button>
        ))}
      </nav>
      <div className="yqt-catalog-main">
        {menuKey !== OWN && (
          <Input.Search
            allowClear
            placeholder={t('sousuofuwu')}
            value={search}
            onChange={(event) => setSearch(event.target.value)}
          />
        )}
        <div
          ref={area}
          className="yqt-catalog-area"
          onScroll={menuKey === OWN ? undefined : followScroll}
          onScrollEnd={() => {
            // From here on, scrolling by hand marks the sections again.
            scrollsItself.current = false;
          }}
        >
          {menuKey === OWN
            ? own.map(({ title, list }) => (
                <section key={title}>
                  <h3>{title}</h3>
                  {list.length ? (
                    <div className="yqt-catalog-cards">{cards(list)}</div>
                  ) : (
                    <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('zanwu')} />
                  )}
                </section>
              ))
            : found.map(({ key, title, children }) => (
                <section key={key} data-active={key === menuKey || undefined}>
                  <h3 id={`service-section-${key}`}>{title}</h3>
                  <div className="yqt-catalog-cards">{cards(children)}</div>
                </section>
              ))}
          {menuKey !== OWN && wanted && !found.length && (
            <Empty image={Empty.PRESENTED_IMAGE_SIMPLE} description={t('meiyouzhaodao')} />
          )}
        </div>
      </div>
    </div>
  );
}
