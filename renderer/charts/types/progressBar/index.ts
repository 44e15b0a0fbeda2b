import type { TypeRecord } from '../TypeRecord';
import { ProgressBar } from './ProgressBar';

export const progressBar: TypeRecord = {
  widget: ProgressBar,
  entries: [
    {
      type: 'ProgressBar',
      category: 'dial',
      displayName: '进度条',
      displayNameEn: 'Progress bars',
      tags: ['target', '目标'],
      dimensions: 1,
      // Without a target the largest value fills the track.
      measures: [1, 2],
      drillDown: true,
    },
  ],
};
