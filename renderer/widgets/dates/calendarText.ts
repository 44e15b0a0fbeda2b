import { displayLanguage } from '../base/texts';

/** What a calendar shows, in the display language. Months count from 0. */
interface CalendarTexts {
  weekdays: readonly string[];
  year(year: number): string;
  month(month: number): string;
  yearMonth(year: number, month: number): string;
  isYearFirst: boolean;
  /** The month on a touch screen's wheel, where they count from 1, and what stands behind the numbers there. */
  wheelMonth(month: number): string;
  units: Readonly<Record<'year' | 'month' | 'day' | 'hour' | 'minute', string>>;
}

const MONTHS = ['Jan', 'Feb', 'Mar', 'Apr', 'May', 'Jun', 'Jul', 'Aug', 'Sep', 'Oct', 'Nov', 'Dec'];

const TEXTS: Record<'zh' | 'en', CalendarTexts> = {
  zh: {
    weekdays: [...'一二三四五六日'],
    year: (year) => `${year}年`,
    month: (month) => `${month + 1}月`,
    yearMonth: (year, month) => `${year}年${month + 1}月`,
    isYearFirst: true,
    wheelMonth: String,
    units: { year: '年', month: '月', day: '日', hour: '时', minute: '分' },
  },
  en: {
    weekdays: ['Mo', 'Tu', 'We', 'Th', 'Fr', 'Sa', 'Su'],
    year: String,
    month: (month) => MONTHS[month]!,
    yearMonth: (year, month) => `${MONTHS[month]} ${year}`,
    isYearFirst: false,
    wheelMonth: (month) => MONTHS[month - 1]!,
    units: { year: '', month: '', day: '', hour: 'h', minute: 'min' },
  },
};

export const calendarTexts = (): CalendarTexts => TEXTS[displayLanguage()];
