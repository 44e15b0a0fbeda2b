import { displayText, extendDisplayTexts } from '../../widgets/base/texts';

extendDisplayTexts({
  群组: 'Group',
  编辑: 'Edit',
  复制: 'Copy',
});

/** A text of the canvas in the display language. */
export const say = displayText;
