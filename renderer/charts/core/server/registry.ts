import type { DataBlock } from '../../contracts';

/** A data request as the server takes it. */
export interface DataRequest {
  names: string[];
  params: { name: string; value: unknown }[];
  /** 0 asks for all rows. */
  row: number | null;
}

/** What the host pages lend to the engine. */
export interface EngineValues {
  /** Fetches rows through the pages' own HTTP client. */
  biDataConfigWithData?: (request: { id: string | number; params: DataRequest }) => Promise<DataBlock>;
  /** The token of the signed-in user. Pages that keep it elsewhere than in the local storage say where. */
  readToken?: () => string | null;
  /** The id of the shared view that the page shows, where its address stands in another form than in this engine's own pages. */
  readShareUid?: () => string;
  /** The address of the BI service on the active server. */
  configApi?: string;
  /** Where the active server itself lies, when pages reach it another way. */
  serverAddress?: string;
  /** Where it keeps the datasets. */
  dataApi?: string;
  [name: string]: unknown;
}

const values: EngineValues = {};

/** Values that every dashboard of the page shares. */
export const getters = <Name extends keyof EngineValues>(name: Name): EngineValues[Name] => values[name];

export function setters<Name extends keyof EngineValues>(name: Name, value: EngineValues[Name]): void {
  values[name] = value;
}
