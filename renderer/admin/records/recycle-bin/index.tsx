import { memo } from 'react';
import { RecycleBinComponent } from './RecycleBinComponent';

/** What was deleted in the whole organisation. */
export default memo(() => <RecycleBinComponent />);
