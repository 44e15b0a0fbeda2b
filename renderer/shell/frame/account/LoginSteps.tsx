/*
 * Draws a numbered list of steps with a connector between neighbours, solid before the current
 * step and dotted from it on.
 */
import { Fragment } from 'react';

interface Props {
  items: { key: string; title: string }[];
  current?: string;
}

export function LoginSteps({ items, current = '' }: Props) {
  // An unknown or missing key gives -1, so no step is numbered or marked as current.
  const currentIndex = items.findIndex(({ key }) => key === current);
  return (
    <ol className="yqt-login-steps">
      {items.map(({ key, title }, index) => (
        <Fragment key={key}>
          <li aria-current={index === currentIndex ? 'step' : undefined}>
            {index <= currentIndex ? <b>{index + 1}</b> : <i />}
            {title}
          </li>
          {index < items.length - 1 && (
            <li aria-hidden="true" className={index < currentIndex ? 'yqt-login-steps-line' : 'yqt-login-steps-dots'} />
          )}
        </Fragment>
      ))}
    </ol>
  );
}
