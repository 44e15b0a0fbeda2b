import type { ReactNode, Ref } from 'react';
import { classes } from '../classes';
import { useWindowTitle } from '../hooks/useWindowTitle';
import './editorShell.css';

interface EditorShellProps {
  title?: ReactNode;
  actions?: ReactNode;
  className?: string;
  contentClassName?: string;
  contentRef?: Ref<HTMLDivElement>;
  children?: ReactNode;
}

/** The frame of an editor page: a row with title and actions over the whole rest for its content. */
export function EditorShell({ title, actions, className, contentClassName, contentRef, children }: EditorShellProps) {
  useWindowTitle(typeof title === 'string' ? title : undefined);
  return (
    <div className={classes('yqt-editor-shell', className)}>
      <header>
        <h1>{title}</h1>
        {actions && <div>{actions}</div>}
      </header>
      <div ref={contentRef} className={classes('yqt-editor-shell-content', contentClassName)}>
        {children}
      </div>
    </div>
  );
}
