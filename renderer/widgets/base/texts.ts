import { getConfigValue } from './config';

const kitTexts = {
  确定: 'OK',
  取消: 'Cancel',
  关闭: 'Close',
  保存: 'Save',
  删除: 'Delete',
  请选择: 'Please select',
  请输入: 'Please enter',
  请选择日期: 'Select a date',
  请选择月份: 'Select a month',
  请选择年份: 'Select a year',
  请选择时间: 'Select a time',
  开始日期: 'Start date',
  结束日期: 'End date',
  开始时间: 'Start time',
  结束时间: 'End time',
  开始月份: 'Start month',
  结束月份: 'End month',
  到: 'to',
  此刻: 'Now',
  搜索: 'Search',
  无匹配结果: 'No matches',
  自动: 'Auto',
  全部: 'All',
  暂无数据: 'No data',
  加载中: 'Loading',
  '、': ', ',
  单色: 'Single',
  渐变: 'Gradient',
  调整宽度: 'Change the width',
  展开: 'Unfold',
  收起: 'Fold',
};

/** English texts of Chinese display texts. Other modules add those that they show; each has one English for all. */
const englishTexts = new Map<string, string>(Object.entries(kitTexts));

export function extendDisplayTexts(texts: Record<string, string>): void {
  for (const [chinese, english] of Object.entries(texts)) englishTexts.set(chinese, english);
}

/** The language of the kit's translated texts: the kit setting, else what the pages have stored. Workers have no store. */
export function displayLanguage(): 'zh' | 'en' {
  const language = getConfigValue('language') ?? globalThis.localStorage?.getItem('i18nextLng');
  return language?.startsWith('en') ? 'en' : 'zh';
}

/** The text of a Chinese display text in a language; empty when there is none, and always in Chinese. */
export const tText = (text: string, language = displayLanguage()): string =>
  language === 'zh' ? '' : (englishTexts.get(text) ?? '');

/** A text of the kit's own, in the display language. */
export const displayText = (chinese: string): string => tText(chinese) || chinese;

/** The Chinese text behind a shown one, for menus that are read back by their titles. */
export function chineseText(shown: string): string {
  for (const [chinese, english] of englishTexts) if (english === shown) return chinese;
  return shown;
}
