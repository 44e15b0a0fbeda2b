/*
 * Shows the shared recycle bin with the private set of calls, as one user's bin and without a
 * frame.
 */
import { memo } from 'react';
import { privateRecycleBin } from '../../../services/recycleBin';
import { RecycleBinComponent } from './RecycleBinComponent';

/** What the user has deleted. */
const DataApplicationRecycleBin = () => <RecycleBinComponent apis={privateRecycleBin} isDataApp flat />;
export default memo(DataApplicationRecycleBin);
