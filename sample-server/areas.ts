import { systemRoutes } from './routes/system';
import type { SampleServer } from './server';

/**
 * Every area of the platform adds its routes here, one file each in routes/. A register function returns what tests and
 * neighbouring areas may do with it; give it an explicit return type, since areas may use each other.
 */
export const areas = {
  system: systemRoutes,
} satisfies Record<string, (server: SampleServer) => unknown>;

export type AreaControls = {
  [Name in keyof typeof areas]: (typeof areas)[Name] extends (server: SampleServer) => infer Part ? Part : never;
};
