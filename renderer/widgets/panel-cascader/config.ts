import en from '../../locales/en/chartdesigner.json';
import zh from '../../locales/zh/chartdesigner.json';
import { displayLanguage, displayText } from '../base/texts';
import type { Node } from './Node';

/** One entry of the tree; `props` name its fields. */
export type OptionItem = Record<string, unknown>;

type Resolve = (items: readonly OptionItem[]) => void;

export interface CascaderProps {
  multiple: boolean;
  /** Every node can be chosen on its own, not only leaves. */
  checkStrictly: boolean;
  expandTrigger: 'click' | 'hover';
  /** Children are asked for when their parent is expanded for the first time. */
  lazy: boolean;
  lazyLoad: (node: Node | { root: true; level: 0 }, resolve: Resolve) => void;
  /** Values are whole paths. */
  strictMode: boolean;
  label: string;
  value: string;
  children: string;
  disabled: string;
  /** With `lazy`: the field that marks an item without children. */
  leaf: string;
}

export interface CascaderConfig {
  /** The element that the cascader takes the place of, or a selector of it. */
  elem: string | HTMLElement | null;
  value: unknown;
  options: readonly OptionItem[];
  props: CascaderProps;
  placeholder: string;
  empty: string;
  separator: string;
  showAllLevels: boolean;
  collapseTags: boolean;
  minCollapseTagsNumber: number;
  clearable: boolean;
  disabled: boolean;
  /** Disabled items that were chosen through `setValue` stay chosen. */
  disabledFixed: boolean;
  /** The most items that can be checked; 0 sets no limit. */
  maxSize: number;
  filterable: boolean;
  debounce: number;
  beforeFilter: (text: string) => boolean;
  filterMethod: (node: Node, text: string) => boolean;
  extendClass: boolean;
  extendStyle: boolean;
  popperClass: string;
}

export type CascaderOptions = Partial<Omit<CascaderConfig, 'props'>> & { props?: Partial<CascaderProps> };

export const getDefaultConfig = (): CascaderConfig => ({
  elem: null,
  value: null,
  options: [],
  props: {
    multiple: false,
    checkStrictly: false,
    expandTrigger: 'click',
    lazy: false,
    lazyLoad: (_node, resolve) => resolve([]),
    strictMode: false,
    label: 'label',
    value: 'value',
    children: 'children',
    disabled: 'disabled',
    leaf: 'leaf',
  },
  placeholder: displayText('请选择'),
  empty: displayText('暂无数据'),
  separator: ' / ',
  showAllLevels: true,
  collapseTags: false,
  minCollapseTagsNumber: 1,
  clearable: false,
  disabled: false,
  disabledFixed: false,
  maxSize: 0,
  filterable: false,
  debounce: 300,
  beforeFilter: () => true,
  filterMethod: (node, text) => node.getPathLabel(true).toLowerCase().includes(text.toLowerCase()),
  extendClass: false,
  extendStyle: false,
  popperClass: '',
});

export function mergeConfig(options: CascaderOptions): CascaderConfig {
  const defaults = getDefaultConfig();
  return { ...defaults, ...options, props: { ...defaults.props, ...options.props } };
}

export const t = (key: keyof typeof zh): string => (displayLanguage() === 'zh' ? zh : en)[key];

export function findElement(elem: CascaderOptions['elem']): HTMLElement | null {
  return typeof elem === 'string' ? document.querySelector<HTMLElement>(elem) : (elem ?? null);
}

export function checkConfig({ elem, maxSize, options }: CascaderOptions): void {
  if (!findElement(elem)) throw new Error(t('queshaoelemjiedianxuanzeqi'));
  if (typeof maxSize !== 'number' || !(maxSize >= 0)) {
    throw new Error(t('maxsizeyingshiyigedayudengyu0deyouxiaodenumberzhi'));
  }
  if (!Array.isArray(options)) throw new Error(t('optionsbushiyigeyouxiaodeshuzu'));
}
