export { type ClassValue, cls } from './base/cls';
export { getConfigValue, getMobileConfigValue, setConfig } from './base/config';
export { ElementWrapper, h } from './base/h';
