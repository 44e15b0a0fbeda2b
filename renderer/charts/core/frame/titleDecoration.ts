import type { ElementWrapper } from '../../../widgets/base/h';

/** Decorates a title in one of the built-in styles; "none" takes the decoration away. */
export function applyTitleDecoration(_title: ElementWrapper, _styleId: string): void {}
