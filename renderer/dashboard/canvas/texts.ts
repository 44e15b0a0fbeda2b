import { displayText, extendDisplayTexts } from '../../widgets/base/texts';

extendDisplayTexts({
  群组: 'Group',
  画布: 'Canvas',
  编辑: 'Edit',
  复制: 'Copy',
  画布高度: 'Height of the page',
  放大: 'Zoom in',
  缩小: 'Zoom out',
  图层: 'Layers',
  搜索图层: 'Search layers',
  图层名称: 'Name of the layer',
  锁定: 'Lock',
  解锁: 'Unlock',
  显示: 'Show',
  隐藏: 'Hide',
});

/** A text of the canvas in the display language. */
export const say = displayText;
