export type KitSize = 'small' | 'middle' | 'large';

export interface KitConfig {
  /** The first part of every class name, "lm" when not set. */
  prefixCls?: string;
  /** The size of buttons that name none. */
  size?: KitSize;
  /** Whether widgets that say nothing about it start disabled. */
  disabled?: boolean;
  /** The display language. Without it, the one that the pages have stored. */
  language?: string;
}

const config: KitConfig = {};

export function setConfig(values: KitConfig): void {
  Object.assign(config, values);
}

export function getConfigValue<Key extends keyof KitConfig>(key: Key): KitConfig[Key] {
  return config[key];
}

export const getPrefix = () => getConfigValue('prefixCls') || 'lm';

const mobileConfig = { prefixCls: 'lm-mobile' };

export const getMobileConfigValue = (key: keyof typeof mobileConfig) => mobileConfig[key];
