/** The first part of every class name of charts and dashboards. */
export const cssPrefix = 'lmdashboard';
