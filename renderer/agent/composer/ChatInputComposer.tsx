import { ArrowUpOutlined, AudioOutlined, LoadingOutlined, PaperClipOutlined } from '@ant-design/icons';
import { type MouseEvent, type ReactNode, type Ref, useImperativeHandle, useRef, useState } from 'react';
import { useTranslation } from 'react-i18next';
import type { Descendant } from 'slate';
import { feedback } from '../../shell/core/feedback';
import { getFileIcon } from '../views/files/fileIcons';
import type { ComposerFiles } from './attachments';
import { ComposerChip, ToolButton } from './parts';
import { TokenEditor, type TokenEditorHandle } from './TokenEditor';
import { editorText } from './templates';
import { useVoiceInput } from './useVoiceInput';
import './composer.css';

interface ChatInputComposerProps {
  ref?: Ref<TokenEditorHandle>;
  /** The frame of the composer, by which pickers take their place. */
  card?: Ref<HTMLDivElement>;
  placeholder: string;
  initialValue?: Descendant[];
  /** Its keyboard comes when somebody wants to write, and files are added by the buttons of `tools`. */
  isPhone?: boolean;
  isStreaming: boolean;
  attachments?: ComposerFiles;
  canAddFiles?: boolean;
  /** File types for the file dialog. */
  accept?: string;
  /** What a message of files alone says; without it, a message needs words. */
  fileOnlyMessage?: string;
  /** The composer of designers' panels has pictures of its own for files. */
  place?: 'composer' | 'panel';
  /** What else goes with the message. */
  chips?: ReactNode;
  /** Buttons at the left. */
  tools?: ReactNode;
  /** Choices at the right. */
  settings?: ReactNode;
  footer?: ReactNode;
  /** Speech is written down for logged-in users only. */
  hasVoice?: boolean;
  onTextChange?(value: Descendant[]): void;
  /** False when the message can't be sent now; it then stays. */
  onSend(text: string): boolean;
  onStop(): void;
}

const isBlank = (value: Descendant[]) => !editorText(value).trim();

/**
 * The field in which every message is written: Enter sends it, Shift + Enter begins a new line, Escape stops the answer.
 * `ChatPanelComposer` and `AiPanelComposer` add what can go with a message at their place.
 */
export function ChatInputComposer({
  ref,
  card,
  placeholder,
  initialValue,
  isPhone = false,
  isStreaming,
  attachments,
  canAddFiles = true,
  accept,
  fileOnlyMessage = '',
  place = 'composer',
  chips,
  tools,
  settings,
  footer,
  // Only pages from a safe address may listen.
  hasVoice = window.isSecureContext,
  onTextChange,
  onSend,
  onStop,
}: ChatInputComposerProps) {
  const { t } = useTranslation('pages/dataApplication');
  const editor = useRef<TokenEditorHandle>(null);
  const picker = useRef<HTMLInputElement>(null);
  const [isEmpty, setEmpty] = useState(!initialValue || isBlank(initialValue));
  useImperativeHandle(ref, () => editor.current!, []);

  const isBusy = Boolean(attachments?.isUploading);
  const wordless = attachments?.files.length ? fileOnlyMessage : '';
  function send() {
    if (isBusy || !onSend(editor.current?.getText().trim() || wordless)) return;
    editor.current?.clear();
  }

  /** True for a button of the composer; menus and panels only seem to be inside. */
  const isOn = ({ target, currentTarget }: MouseEvent, button: string) =>
    target instanceof Element && currentTarget.contains(target) && target.closest(button) !== null;

  /** The mouse leaves the cursor in the text, so that Enter sends it and presses no button again. */
  function keepCursor(event: MouseEvent) {
    if (!isOn(event, 'button')) return;
    event.preventDefault();
    editor.current?.focus();
  }

  /** A panel or dialog gives the focus back to where it was opened; by keyboard that would be its button. */
  function leaveButton(event: MouseEvent) {
    if (isOn(event, '[aria-haspopup=dialog]')) editor.current?.focus();
  }

  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: only keeps the focus
    <div className="chat-sdk-composer" onMouseDown={keepCursor} onClickCapture={leaveButton}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: a press beside the text is meant for the text */}
      <div
        ref={card}
        className="chat-sdk-composer-card"
        onMouseDown={(event) => {
          if (event.target !== event.currentTarget) return;
          event.preventDefault();
          editor.current?.focus();
        }}
      >
        <ul className="chat-sdk-composer-chips" aria-label={t('aiAgent.sentAlong')}>
          {attachments?.files.map((file) => (
            <ComposerChip
              key={file.id}
              icon={file.thumbUrl ? <img src={file.thumbUrl} alt="" /> : getFileIcon(file.ext, place)}
              label={file.name}
              onRemove={() => attachments.remove(file)}
            />
          ))}
          {isBusy && (
            <li className="chat-sdk-composer-chip" role="status">
              <LoadingOutlined />
              <span>{t('aiAgent.uploading')}</span>
            </li>
          )}
          {chips}
        </ul>
        <TokenEditor
          ref={editor}
          label={t('aiAgent.message')}
          placeholder={placeholder}
          initialValue={initialValue}
          autoFocus={!isPhone}
          onChange={(value) => {
            setEmpty(isBlank(value));
            onTextChange?.(value);
          }}
          onSubmit={send}
          onEscape={isStreaming ? onStop : undefined}
          onFiles={canAddFiles ? attachments?.add : undefined}
        />
        <div className="chat-sdk-composer-bar">
          {attachments && !isPhone && (
            <>
              <ToolButton
                label={t('aiAgent.addFiles')}
                icon={<PaperClipOutlined />}
                disabled={!canAddFiles}
                aria-haspopup="dialog"
                onClick={() => picker.current?.click()}
              />
              <input
                ref={picker}
                type="file"
                multiple
                hidden
                accept={accept}
                onChange={({ target }) => {
                  attachments.add(Array.from(target.files ?? []), 'picked');
                  target.value = ''; // the same file can be chosen again
                }}
              />
            </>
          )}
          {tools}
          <span className="chat-sdk-composer-space" />
          {settings}
          {hasVoice && (
            <VoiceButton
              onText={(text) => {
                editor.current?.insertText(text);
                editor.current?.focus();
              }}
            />
          )}
          {isStreaming ? (
            <button
              type="button"
              className="chat-sdk-send stop"
              title={`${t('aiAgent.stop')} (Esc)`}
              aria-label={t('aiAgent.stop')}
              onClick={() => {
                onStop();
                editor.current?.focus(); // the button goes
              }}
            >
              <span aria-hidden />
            </button>
          ) : (
            <button
              type="button"
              className="chat-sdk-send"
              title={`${t('aiAgent.send')} (Enter)`}
              aria-label={t('aiAgent.send')}
              disabled={(isEmpty && !wordless) || isBusy}
              onClick={() => {
                send();
                editor.current?.focus();
              }}
            >
              <ArrowUpOutlined />
            </button>
          )}
        </div>
      </div>
      {footer}
    </div>
  );
}

function VoiceButton({ onText }: { onText(text: string): void }) {
  const { t, i18n } = useTranslation('pages/dataApplication');
  const { status, level, start, stop } = useVoiceInput({
    language: i18n.language,
    onText,
    onError: (error) =>
      feedback?.message.error(
        error instanceof DOMException
          ? t('aiAgent.noMicrophone')
          : error instanceof Error
            ? error.message
            : String(error),
      ),
  });
  if (status === 'transcribing') {
    return <ToolButton label={t('aiAgent.transcribing')} icon={<LoadingOutlined />} disabled />;
  }
  const isRecording = status === 'recording';
  return (
    <ToolButton
      label={t(isRecording ? 'aiAgent.endRecording' : 'aiAgent.speak')}
      icon={<AudioOutlined />}
      className={isRecording ? 'recording' : ''}
      style={isRecording ? { boxShadow: `0 0 0 ${Math.round(level * 8)}px var(--ant-qn-color-error-bg)` } : undefined}
      aria-pressed={isRecording}
      onClick={isRecording ? stop : start}
    />
  );
}
