/**
 * The component library takes a message out of the page when it has faded. One that leaves before its first picture, as on
 * a busy page, has nothing to fade: the browser tells no end, and the message would stay for ever, unseen but read aloud.
 * So its end is told here.
 */
export function endUnseenMotion({ target }: TransitionEvent): void {
  if (!(target instanceof Element) || !target.matches('.ant-message-fade-leave-active')) return;
  if (target.getAnimations().length === 0) target.dispatchEvent(new TransitionEvent('transitionend'));
}
