/*
 * Lays out the settings as a navigation beside a scrolling column of sections. One array of
 * sections feeds both, tied together by id: an entry scrolls to the element with its id, and
 * followScroll measures the same elements to find the current entry. The preferences live in the
 * theme and language hooks; the only state here is the id of the current section.
 */
import { BgColorsOutlined, FolderOpenOutlined, GlobalOutlined, LayoutOutlined } from '@ant-design/icons';
import { theme as libraryTheme, Segmented } from 'antd';
import { useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { desktopBridge } from '../../core/bridge';
import { useTheme } from '../../core/theme';
import { useCurrentLanguage } from '../../core/translations';
import { LocalSpaceSettings } from './LocalSpaceSettings';
import { SettingNavItem, SettingRow, SettingSection } from './parts';
import { SkinChoice } from './SkinChoice';
import { StyleChoice } from './StyleChoice';
import { VersionLine } from './VersionLine';
import './settings.css';

/**
 * Each language is named in itself and not translated, so that people find theirs whatever the
 * page is set to.
 */
const LANGUAGES = [
  { value: 'zh', label: '中文（简体）' },
  { value: 'en', label: 'English' },
];

/** The client's own preferences. Each takes effect at once. */
export default function ClientSettings() {
  const { t, i18n } = useTranslation('pages/clientSettings');
  // Each available density also completes the key of its label, 'midu_' plus the value, so a new
  // density needs a text of its own.
  const { isDark, density, availableDensities, switchDensity } = useTheme();
  const { normalizedLanguage } = useCurrentLanguage();
  const { token } = libraryTheme.useToken();
  const scrolled = useRef<HTMLDivElement>(null);
  // The first section, which is at the top when the page opens.
  const [active, setActive] = useState('skin');
  const isClient = desktopBridge() !== undefined; // a browser has neither folders nor versions
  const colours = { primaryColor: token.colorLink, isDark };

  // Keep this in the order in which the sections are drawn below: followScroll takes the last
  // passed entry of this array as the lowest one on the page. It is rebuilt on every render, so
  // the titles follow a change of language.
  const sections = [
    { id: 'skin', icon: <BgColorsOutlined />, title: t('pifu'), description: t('pifushuoming') },
    { id: 'appearance', icon: <LayoutOutlined />, title: t('waiguan'), description: t('waiguanshuoming') },
    { id: 'language', icon: <GlobalOutlined />, title: t('yuyan'), description: t('yuyanshuoming') },
    ...(isClient
      ? [
          {
            id: 'local-spaces',
            icon: <FolderOpenOutlined />,
            title: t('bendikongjian'),
            description: t('kongjianshuoming'),
          },
        ]
      : []),
  ];
  // The lookup must succeed, as the assertion hides a missing id. 'local-spaces' is asked for only
  // under isClient, the same condition that puts it in the array.
  const section = (id: string) => ({ ...colours, ...sections.find((one) => one.id === id)! });

  /** The section at the top of the view is the current one. */
  function followScroll() {
    // Rectangles are measured from the browser's viewport, so the top of the scrolling box is
    // subtracted to get a section's place within it.
    const top = scrolled.current?.getBoundingClientRect().top ?? 0;
    // A section has passed once its top is less than 40 pixels below the top of the box. With tops
    // at -600, 25 and 500 the first two have passed, and the second becomes current. An element
    // that is not found counts as infinitely far down and does not pass.
    const passed = sections.filter(({ id }) => {
      return (document.getElementById(id)?.getBoundingClientRect().top ?? Infinity) - top < 40;
    });
    // If none has passed, the first section is the current one.
    setActive(passed.at(-1)?.id ?? 'skin');
  }

  return (
    <div className="yqt-settings">
      <nav>
        <h1>{t('kehuduanshezhi')}</h1>
        {sections.map(({ id, icon, title }) => (
          <SettingNavItem key={id} icon={icon} label={title} target={id} active={id === active} {...colours} />
        ))}
        {isClient && <VersionLine />}
      </nav>
      <div className="yqt-settings-scroll" ref={scrolled} onScroll={followScroll}>
        <SettingSection {...section('skin')}>
          <SettingRow title={t('zhutise')} description={t('zhutiseshuoming')} last>
            <SkinChoice />
          </SettingRow>
        </SettingSection>
        <SettingSection {...section('appearance')}>
          <SettingRow title={t('xianshimoshi')} description={t('xianshimoshishuoming')}>
            <StyleChoice />
          </SettingRow>
          <SettingRow title={t('midu')} description={t('midushuoming')} last>
            <Segmented
              aria-label={t('midu')}
              value={density}
              options={availableDensities.map((value) => ({ value, label: t(`midu_${value}`) }))}
              onChange={switchDensity}
            />
          </SettingRow>
        </SettingSection>
        <SettingSection {...section('language')}>
          <SettingRow title={t('jiemianyuyan')} last>
            <Segmented
              aria-label={t('jiemianyuyan')}
              value={normalizedLanguage}
              options={LANGUAGES}
              onChange={(language) => void i18n.changeLanguage(language)}
            />
          </SettingRow>
        </SettingSection>
        {isClient && (
          <SettingSection {...section('local-spaces')}>
            <LocalSpaceSettings />
          </SettingSection>
        )}
      </div>
    </div>
  );
}
