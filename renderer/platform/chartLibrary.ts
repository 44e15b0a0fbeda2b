/** The chart library as a plain script, for pages that run outside the client or apart from it. */
import chartLibraryUrl from 'echarts/dist/echarts.min.js?url';

export { chartLibraryUrl };

/** How pages call the library, in their script addresses and as a page global. */
export const CHART_LIBRARY = 'echarts';
