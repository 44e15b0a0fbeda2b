import { SheetsPage } from './SheetsPage';

/** The user's own data sheets. */
export default function MyData() {
  return <SheetsPage place="mine" />;
}
