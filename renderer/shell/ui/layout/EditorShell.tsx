import { Button } from 'antd';
import type { ReactNode, Ref } from 'react';
import { useTranslation } from 'react-i18next';
import { classes } from '../classes';
import { useShortcuts } from '../hooks/useShortcuts';
import { useWindowTitle } from '../hooks/useWindowTitle';
import { PreviewSign, RedoSign, SaveSign, UndoSign } from '../icons/signs';
import './editorShell.css';

interface Steps {
  canUndo: boolean;
  canRedo: boolean;
  undo(): void;
  redo(): void;
}

interface Action {
  run(): unknown;
  disabled?: boolean;
  isBusy?: boolean;
}

interface EditorShellProps {
  /** The name of what is edited, or the field in which it is written. */
  title?: ReactNode;
  /** What there is to say of the record, such as "unsaved"; empty for nothing at the moment. */
  state?: string;
  /** What only this editor can do. */
  actions?: ReactNode;
  steps?: Steps;
  /** `savesFirst`: it shows what is stored. `label`: in place of "preview". */
  preview?: Action & { savesFirst?: boolean; isOn?: boolean; label?: string };
  save?: Action;
  className?: string;
  contentClassName?: string;
  contentRef?: Ref<HTMLDivElement>;
  children?: ReactNode;
}

/**
 * The frame of an editor page: a row with title and actions over the whole rest for its content. Steps back, preview and
 * save look the same in all editors, stand in the same place at the end of the row, and have the same keys.
 */
export function EditorShell(props: EditorShellProps) {
  const { title, state, actions, steps, preview, save, className, contentClassName, contentRef, children } = props;
  const { t } = useTranslation('common');
  useWindowTitle(typeof title === 'string' ? title : undefined);
  useShortcuts(({ ctrlKey, metaKey, shiftKey, key, repeat }) => {
    if (!ctrlKey && !metaKey) return undefined;
    const letter = key.toLowerCase();
    // Keys that are held down save once.
    if (letter === 's') return save && (() => void (repeat || save.disabled || save.run()));
    if (!steps || (letter !== 'z' && letter !== 'y')) return undefined;
    const isBack = letter === 'z' && !shiftKey;
    return () => (isBack ? steps.canUndo && steps.undo() : steps.canRedo && steps.redo());
  });
  const step = (label: string, icon: ReactNode, canRun: boolean, run: () => void) => (
    <Button type="text" icon={icon} title={label} aria-label={label} disabled={!canRun} onClick={run} />
  );
  return (
    <div className={classes('yqt-editor-shell', className)}>
      <header>
        <div className="yqt-editor-shell-title">
          <h1>{title}</h1>
          {state !== undefined && <p aria-live="polite">{state}</p>}
        </div>
        <div className="yqt-editor-shell-actions">
          {actions}
          {steps && (
            <div>
              {step(t('editor.undo'), <UndoSign />, steps.canUndo, steps.undo)}
              {step(t('editor.redo'), <RedoSign />, steps.canRedo, steps.redo)}
            </div>
          )}
          {preview && (
            <Button
              icon={<PreviewSign />}
              aria-pressed={preview.isOn}
              disabled={preview.disabled}
              loading={preview.isBusy}
              onClick={() => void preview.run()}
            >
              {preview.label ?? t(preview.savesFirst ? 'editor.saveAndPreview' : 'editor.preview')}
            </Button>
          )}
          {save && (
            <Button
              type="primary"
              icon={<SaveSign />}
              disabled={save.disabled}
              loading={save.isBusy}
              onClick={() => void save.run()}
            >
              {t('baocun')}
            </Button>
          )}
        </div>
      </header>
      <div ref={contentRef} className={classes('yqt-editor-shell-content', contentClassName)}>
        {children}
      </div>
    </div>
  );
}
