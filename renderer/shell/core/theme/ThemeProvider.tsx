/*
 * Holds the user's skin, dark mode and density, and turns them into the configuration of antd and
 * the variables of the page. The choices start from storage; a switch changes the state and the
 * stored value together, and other windows follow through the `storage` event. Each change builds
 * a new theme configuration, which goes to `ConfigProvider` for the components and to
 * `publishTheme` for the rest. The provider also sets the language of antd and dayjs and links the
 * feedback functions to the `App` instance below it.
 */
import { App, ConfigProvider, type MappingAlgorithm, type ThemeConfig, theme } from 'antd';
import enUS from 'antd/locale/en_US';
import zhCN from 'antd/locale/zh_CN';
import 'antd/dist/antd.css';
import './library.css';
import dayjs from 'dayjs';
import 'dayjs/locale/zh-cn';
import {
  createContext,
  type PropsWithChildren,
  useContext,
  useEffect,
  useLayoutEffect,
  useMemo,
  useState,
} from 'react';
import { connectFeedback } from '../feedback';
import { storage } from '../storage';
import { useCurrentLanguage } from '../translations';
import { publishTheme } from './publish';
import { AVAILABLE_SKINS, getSkinToken, type Skin } from './skins';
import { letTabLeave } from './tabLeaves';
import { AVAILABLE_DENSITIES, type CustomTokens, type Density, getQNThemeVars, normalizeDensity } from './tokens';
import { endUnseenMotion } from './unseenMotion';

export interface Theme {
  skin: string;
  isDark: boolean;
  density: Density;
  switchSkin(skin: string): void;
  /** Takes the present value and turns it over. */
  toggleDarkMode(wasDark: boolean): void;
  switchDensity(density: string): void;
  themeConfig: ThemeConfig;
  availableSkins: readonly Skin[];
  availableDensities: readonly Density[];
}

/**
 * Undefined marks a missing provider, so that `useTheme` can fail with a clear message.
 */
const ThemeContext = createContext<Theme | undefined>(undefined);

/** The user's skin, dark mode and density, and the operations that change them. */
export function useTheme(): Theme {
  const value = useContext(ThemeContext);
  if (!value) throw new Error('useTheme needs a ThemeProvider around it');
  return value;
}

export function ThemeProvider({ children }: PropsWithChildren) {
  // The functions themselves are handed over, not their results, so storage is read at the first
  // render only.
  const [skin, setSkin] = useState(storedSkin);
  const [isDark, setDark] = useState(isStoredDark);
  const [density, setDensity] = useState(storedDensity);
  const { normalizedLanguage } = useCurrentLanguage();

  // The browser sends `storage` events only to the other windows of the same origin; the window
  // that made a change has already set its own state. Whatever key changed, all three values are
  // read again, and equal ones cause no new render.
  useEffect(() => {
    const followOtherWindows = () => {
      setSkin(storedSkin());
      setDark(isStoredDark());
      setDensity(storedDensity());
    };
    window.addEventListener('storage', followOtherWindows);
    return () => window.removeEventListener('storage', followOtherWindows);
  }, []);

  // The object, and `themeConfig` in it, stay the same until one of the three choices changes.
  // Built anew at each render, it would make every user of the context render again.
  const value = useMemo<Theme>(() => {
    return {
      skin,
      isDark,
      density,
      switchSkin(next) {
        // An unknown skin changes neither the state nor storage.
        if (!AVAILABLE_SKINS.some((one) => one === next)) return;
        setSkin(next);
        storage.set('theme_skin', next);
      },
      toggleDarkMode(wasDark) {
        setDark(!wasDark);
        storage.set('theme_dark', String(!wasDark));
      },
      switchDensity(next) {
        const normal = normalizeDensity(next);
        setDensity(normal);
        storage.set('theme_density', normal);
      },
      themeConfig: createThemeConfig(skin, isDark, density),
      availableSkins: AVAILABLE_SKINS,
      availableDensities: AVAILABLE_DENSITIES,
    };
  }, [skin, isDark, density]);

  // A layout effect runs before the browser paints, so the published values change together with
  // the components and not one frame later.
  useLayoutEffect(() => {
    publishTheme(value.themeConfig, { skin, isDark, density });
  }, [value.themeConfig, skin, isDark, density]);

  useEffect(() => {
    document.addEventListener('transitioncancel', endUnseenMotion);
    // Listens in the capture phase, ahead of the handlers on the elements. The removal must repeat
    // `true`, or the listener would stay.
    document.addEventListener('keydown', letTabLeave, true);
    return () => {
      document.removeEventListener('transitioncancel', endUnseenMotion);
      document.removeEventListener('keydown', letTabLeave, true);
    };
  }, []);

  useLayoutEffect(() => {
    // The locale of dayjs is global, not part of the React tree. Every language other than 'zh'
    // gets English, as with antd above.
    dayjs.locale(normalizedLanguage === 'zh' ? 'zh-cn' : 'en');
  }, [normalizedLanguage]);

  return (
    <ThemeContext.Provider value={value}>
      <ConfigProvider
        theme={value.themeConfig}
        locale={normalizedLanguage === 'zh' ? zhCN : enUS}
        button={{ autoInsertSpace: false }}
        modal={{ centered: true }}
      >
        <App message={MESSAGES}>
          <FeedbackLink />
          {children}
        </App>
      </ConfigProvider>
    </ThemeContext.Provider>
  );
}

/** Below the buttons of the window. */
const MESSAGES = { top: 44 };

/**
 * `App.useApp` finds its instance only below `App`, so this has to be a component of its own
 * inside it. It draws nothing, and disconnects when it leaves.
 */
function FeedbackLink() {
  const instance = App.useApp();
  useLayoutEffect(() => {
    connectFeedback(instance);
    return () => connectFeedback(undefined);
  }, [instance]);
  return null;
}

const storedSkin = () => storage.get('theme_skin') || 'default';

/**
 * Only the exact text 'true' is dark; a missing entry means light.
 */
const isStoredDark = () => storage.get('theme_dark') === 'true';

function storedDensity(): Density {
  const stored = storage.get('theme_density');
  const density = normalizeDensity(stored);
  // An outdated name is written back in its normal form. A missing entry stays missing, so the
  // default is not stored as if the user had chosen it.
  if (stored !== null && stored !== density) storage.set('theme_density', density);
  return density;
}

/**
 * Later spreads win: the skin's tokens come first, then the control height (28 for 'compact'), the
 * palette, and last the accents. For the default skin the accents are `false`, which spreads to
 * nothing.
 */
export function createThemeConfig(skin: string, isDark: boolean, density: Density): ThemeConfig {
  const tokens = getSkinToken(skin, isDark);
  // The order matters: the first algorithm derives all shades, and `keepColours` then puts the
  // chosen base colours back over its result.
  const algorithm = [isDark ? theme.darkAlgorithm : theme.defaultAlgorithm, keepColours];
  return {
    algorithm,
    // The library's style sheet is there: it need not write one for each component that is drawn.
    zeroRuntime: true,
    hashed: false,
    token: {
      ...tokens,
      controlHeight: { compact: 28, standard: 32, loose: 36 }[density],
      ...getQNThemeVars(isDark, density),
      ...(skin !== 'default' && skinAccents({ algorithm, token: tokens })),
    },
    components: { Image: onDarkGround, Slider: inPlainSight },
  };
}

/** The library draws sliders in a pale tint, which a dark page hides. */
const inPlainSight = {
  railBg: 'var(--ant-color-fill)',
  railHoverBg: 'var(--ant-color-fill)',
  trackBg: 'var(--ant-color-primary)',
  trackHoverBg: 'var(--ant-color-primary-hover)',
  handleColor: 'var(--ant-color-primary)',
  dotActiveBorderColor: 'var(--ant-color-primary)',
  colorPrimaryBorderHover: 'var(--ant-color-primary-hover)',
};

/** An enlarged picture dims the page around it, light or dark. */
const onDarkGround = {
  colorTextLightSolid: '#ffffff',
  previewOperationColor: 'rgba(255, 255, 255, 0.65)',
  previewOperationHoverColor: 'rgba(255, 255, 255, 0.85)',
  previewOperationColorDisabled: 'rgba(255, 255, 255, 0.25)',
};

/** The library's dark algorithm would dim the colours, which are chosen for a dark page already. */
const keepColours: MappingAlgorithm = (seed, map = theme.defaultAlgorithm(seed)) => {
  const { colorPrimary, colorLink, colorSuccess, colorWarning, colorError, colorInfo } = seed;
  // Only these six return to their seed values. Hover and background shades stay as the algorithm
  // before derived them.
  return { ...map, colorPrimary, colorLink, colorSuccess, colorWarning, colorError, colorInfo };
};

/** The palette's primary colours are those of the default skin; the other skins bring their own. */
function skinAccents(config: ThemeConfig): CustomTokens {
  // Computes the finished tokens without drawing anything, from the same algorithm and skin tokens
  // as the theme itself, so the palette's accents agree with the colours of the components.
  const derived = theme.getDesignToken(config);
  return {
    qnColorPrimary: derived.colorPrimary,
    qnColorPrimaryBg: derived.colorPrimaryBg,
    qnColorPrimaryBgHover: derived.colorPrimaryBgHover,
    qnColorPrimaryHover: derived.colorPrimaryHover,
    qnColorPrimaryActive: derived.colorPrimaryActive,
    qnColorTextLink: derived.colorLink,
    qnStatusRunning: derived.colorPrimary,
    qnStatusRunningBg: derived.colorPrimaryBg,
  };
}
