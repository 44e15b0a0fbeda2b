// They only register themselves with the chart library.
declare module 'echarts-liquidfill';
declare module 'echarts-gl';
declare module 'echarts-gl/lib/echarts-gl';

// The library has their types in another folder.
declare module 'echarts/lib/chart/line/poly.js' {
  export { ECPolygon, ECPolyline } from 'echarts/types/src/chart/line/poly.js';
}
declare module 'echarts/lib/scale/Interval.js' {
  export { default } from 'echarts/types/src/scale/Interval.js';
}
declare module 'echarts/lib/scale/Time.js' {
  export { default } from 'echarts/types/src/scale/Time.js';
}
declare module 'echarts/lib/scale/scaleMapper.js' {
  /** What an axis covers, without its breaks. */
  export function getScaleLinearSpanEffective(scale: object): number;
}
