/**
 * The application's own colours. Pages read them as variables: `var(--ant-qn-color-bg-container)`.
 *
 * Texts take a `qnColorText…`, links and what is chosen `qnColorTextLink`. The other colours are for grounds, lines, dots
 * and pictures, and too faint to be read; the tests look after it.
 */
const ink = (alpha: number) => `rgba(26, 26, 26, ${alpha})`;
const white = (alpha: number) => `rgba(255, 255, 255, ${alpha})`;

export const lightColors = {
  qnColorPrimary: '#0070F3',
  qnColorPrimaryBg: '#E6F0FE',
  qnColorPrimaryBgHover: '#D6E6FD',
  qnColorPrimaryHover: '#3291FF',
  qnColorPrimaryActive: '#005FCC',
  qnColorTextPrimary: ink(1),
  qnColorTextSecondary: ink(0.8),
  qnColorTextTertiary: ink(0.7),
  qnColorTextQuaternary: ink(0.64),
  qnColorTextDisabled: ink(0.5),
  qnColorTextLabel: ink(0.7),
  qnColorTextLink: '#0062D3',
  qnColorError: '#F43F5E',
  qnColorErrorBg: '#FFE4E6',
  qnColorErrorHover: '#FF6B80',
  qnColorErrorActive: '#D92D4A',
  qnColorSuccess: '#10B981',
  qnColorSuccessBg: '#D1FAE5',
  qnColorSuccessHover: '#34D399',
  qnColorSuccessActive: '#059669',
  qnColorWarning: '#F59E0B',
  qnColorWarningBg: '#FEF3C7',
  qnColorWarningHover: '#FBBF24',
  qnColorWarningActive: '#D97706',
  qnColorInfo: '#3B82F6',
  qnColorInfoBg: '#DBEAFE',
  qnColorInfoHover: '#60A5FA',
  qnColorInfoActive: '#2563EB',
  qnColorNeutral1: ink(1),
  qnColorNeutral2: ink(0.9),
  qnColorNeutral3: ink(0.8),
  qnColorNeutral4: ink(0.7),
  qnColorBgLayout: '#F5F6F8',
  qnColorBgContainer: '#FFFFFF',
  qnColorBgElevated: '#FFFFFF',
  qnColorBgSpotlight: '#F8F9FB',
  qnColorBgHover: 'rgba(0, 0, 0, 0.04)',
  qnColorBgMask: 'rgba(0, 0, 0, 0.45)',
  // What can be pressed or filled in: fields, buttons, check boxes.
  qnColorBorder: ink(0.15),
  // Cards, panels, and the lines between the parts of a page.
  qnColorBorderSecondary: ink(0.08),
  // Lines between the rows of a table.
  qnColorBorderTertiary: ink(0.05),
  // Under a text that is a field or a tab.
  qnColorBorderUnderline: 'rgba(219, 219, 219, 0.6)',
  qnColorBtnBg: 'rgba(0, 0, 0, 0.04)',
  qnDisabledBtnBg: 'rgba(0, 0, 0, 0.15)',
  qnColorMenuBgLayout: '#F5F6F8',
  qnColorHeaderBg: '#F8F9FB',
  qnRightSiderIconColor: ink(0.8),
};

export type Palette = typeof lightColors;

export const darkColors: Palette = {
  qnColorPrimary: '#3291FF',
  qnColorPrimaryBg: 'rgba(50, 145, 255, 0.15)',
  qnColorPrimaryBgHover: 'rgba(50, 145, 255, 0.24)',
  qnColorPrimaryHover: '#5BA8FF',
  qnColorPrimaryActive: '#0066FF',
  qnColorTextPrimary: white(0.92),
  qnColorTextSecondary: white(0.75),
  qnColorTextTertiary: white(0.66),
  qnColorTextQuaternary: white(0.6),
  qnColorTextDisabled: white(0.35),
  qnColorTextLabel: white(0.66),
  qnColorTextLink: '#5BA8FF',
  qnColorError: '#F43F5E',
  qnColorErrorBg: 'rgba(244, 63, 94, 0.18)',
  qnColorErrorHover: '#FB7185',
  qnColorErrorActive: '#E11D48',
  qnColorSuccess: '#10B981',
  qnColorSuccessBg: 'rgba(16, 185, 129, 0.18)',
  qnColorSuccessHover: '#34D399',
  qnColorSuccessActive: '#059669',
  qnColorWarning: '#F59E0B',
  qnColorWarningBg: 'rgba(245, 158, 11, 0.18)',
  qnColorWarningHover: '#FBBF24',
  qnColorWarningActive: '#D97706',
  qnColorInfo: '#3B82F6',
  qnColorInfoBg: 'rgba(59, 130, 246, 0.18)',
  qnColorInfoHover: '#60A5FA',
  qnColorInfoActive: '#2563EB',
  qnColorNeutral1: white(0.92),
  qnColorNeutral2: white(0.8),
  qnColorNeutral3: white(0.6),
  qnColorNeutral4: white(0.4),
  qnColorBgLayout: '#0B0D12',
  qnColorBgContainer: '#14171F',
  qnColorBgElevated: '#1B1F2A',
  qnColorBgSpotlight: '#212633',
  qnColorBgHover: white(0.06),
  qnColorBgMask: 'rgba(0, 0, 0, 0.65)',
  qnColorBorder: white(0.12),
  qnColorBorderSecondary: white(0.06),
  qnColorBorderTertiary: white(0.04),
  qnColorBorderUnderline: white(0.15),
  qnColorBtnBg: white(0.06),
  qnDisabledBtnBg: white(0.12),
  qnColorMenuBgLayout: '#14171F',
  qnColorHeaderBg: '#1B1F2A',
  qnRightSiderIconColor: white(0.8),
};

/** Status colours that can be read, for the component library. The palette's own are for dots, pictures and grounds. */
export const lightStatusTexts = {
  colorSuccess: '#047857',
  colorWarning: '#A14A06',
  colorError: '#C81E3F',
  colorInfo: '#1D5FD1',
};

export const darkStatusTexts: typeof lightStatusTexts = {
  colorSuccess: darkColors.qnColorSuccessHover,
  colorWarning: darkColors.qnColorWarningHover,
  colorError: darkColors.qnColorErrorHover,
  colorInfo: darkColors.qnColorInfoHover,
};

/** Texts of coloured tags, where the component library's own are too faint on their ground. */
export const lightTagTexts = {
  cyan: '#006D75',
  green: '#237804',
  lime: '#3F6600',
  yellow: '#614700',
  gold: '#874D00',
  orange: '#AD4E00',
  volcano: '#AD2102',
};

export const darkTagTexts = { geekblue: '#7F9EF3', purple: '#AB7AE0' };
