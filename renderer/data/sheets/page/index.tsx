import { SheetsPage } from './SheetsPage';

/** The organisation's data sheets. */
export default function DataAsset() {
  return <SheetsPage place="centre" />;
}
