import { chartshow } from '../../../../charts/core/base/chartshow';
import type { TextKey } from '../../../../charts/core/definition/Block';
import type { Named } from '../../../../widgets/conditions/operators';

/** Single dates by their distance from today. */
export const SINGLE_DATES: readonly [code: string, name: TextKey][] = [
  ['1', 'jinri'],
  ['11', 'zuori'],
  ['12', 'qiantian'],
  ['5', 'benzhouyi'],
  ['9', 'benzhoumo'],
  ['43', 'shangzhouyi'],
  ['2', 'benyuechu'],
  ['6', 'benyuemo'],
  ['21', 'shangyuechu'],
  ['14', 'shangyuejinri'],
  ['4', 'benjiduchu'],
  ['8', 'benjidumo'],
  ['41', 'shangjiduchu'],
  ['3', 'bennianchu'],
  ['7', 'bennianmo'],
  ['31', 'shangnianchu'],
  ['32', 'qiannianchu'],
  ['13', 'qunianjinri'],
  ['22', 'qunianbenyuechu'],
  ['42', 'qunianbenjiduchu'],
  ['51', 'mingnianchu'],
  ['61', 'hounianchu'],
];

/** The same as conditions store them, in the language of the reader. */
export const relativeDates = (): Named<string>[] =>
  SINGLE_DATES.map(([code, key]) => ({ name: chartshow.t(key), value: `$(${code})` }));
