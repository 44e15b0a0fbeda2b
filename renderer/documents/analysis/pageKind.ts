/*
 * Registers analysis documents as a kind of page, whose label is looked up at each read and which
 * starts without blocks.
 */
import { registerPageKind } from '../../dashboard/adhoc/workspace/pageKinds';
import { displayText } from '../../widgets/base/texts';
import '../texts';
import { documentReferencesComponent } from './config';

export const documentKind = registerPageKind('analysis_document', {
  get label() {
    return displayText('分析文档');
  },
  tone: '#5d91c4',
  createConfig: () => ({ blocks: [] }),
  uses: documentReferencesComponent,
});
