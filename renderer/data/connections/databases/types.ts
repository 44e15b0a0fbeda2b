import type { Say, TextKey } from '../../../locales/texts';

/** The database products that a connection can name. */

export interface DatabaseType {
  code: number;
  /** Its name in the page's texts. */
  key: TextKey<'pages/dataConnection'>;
  /** Where it usually listens. */
  port?: number;
  /** Its picture: a colour and a few letters. */
  colour: string;
  mark: string;
}

export const ODBC = 100;
export const API_SERVICE = 1000;
export const SQLITE = 4;
export const MONGODB = 13;

export const DATABASE_TYPES: readonly DatabaseType[] = [
  { code: 1, key: 'mysql', port: 3306, colour: '#1f7a99', mark: 'My' },
  { code: 2, key: 'sqlserver', port: 1433, colour: '#b3312c', mark: 'MS' },
  { code: 3, key: 'oracle', port: 1521, colour: '#c74634', mark: 'Or' },
  { code: SQLITE, key: 'sqlite', colour: '#2f6fb0', mark: 'Li' },
  { code: 5, key: 'mariadb', port: 3306, colour: '#8a5a3c', mark: 'Ma' },
  { code: 6, key: 'postgresql', port: 5432, colour: '#336791', mark: 'Pg' },
  { code: 7, key: 'rendajincang', port: 54321, colour: '#c2452d', mark: '金' },
  { code: 8, key: 'dameng', port: 5236, colour: '#1e5fae', mark: '达' },
  { code: 9, key: 'db2', port: 50000, colour: '#2a7d46', mark: 'D2' },
  { code: 16, key: 'db2as400', port: 446, colour: '#4d7c2a', mark: '400' },
  { code: 10, key: 'elasticsearch', port: 9200, colour: '#0a8f86', mark: 'Es' },
  { code: 11, key: 'influxdb', port: 8086, colour: '#6a3fb5', mark: 'In' },
  { code: 12, key: 'ssas', port: 2383, colour: '#a0631c', mark: 'AS' },
  { code: MONGODB, key: 'mongodb', port: 27017, colour: '#3f8a3a', mark: 'Mo' },
  { code: API_SERVICE, key: 'lmapi', colour: '#3b5bdb', mark: 'API' },
  { code: 14, key: 'saphana', port: 30015, colour: '#0a6ed1', mark: 'HA' },
  { code: 15, key: 'hangao', port: 5866, colour: '#b0562a', mark: '瀚' },
  { code: ODBC, key: 'odbc', colour: '#5c6773', mark: 'OD' },
];

const known = new Map(DATABASE_TYPES.map((type) => [type.code, type]));

export const databaseType = (code: unknown): DatabaseType | undefined => known.get(Number(code));

/** The name of a type; a code that nobody knows stands for itself. */
export function databaseTypeName(code: unknown, t: Say<'pages/dataConnection'>): string {
  const type = databaseType(code);
  return type ? t(`pages/dataConnection:${type.key}`) : String(code ?? '');
}
