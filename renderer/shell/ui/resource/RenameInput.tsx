import { RenameNodeInput } from './RenameNodeInput';

interface RenameInputProps {
  name: string;
  label: string;
  onRename(name: string): void;
  /** In every case, renamed or not. */
  onEnd(): void;
}

/**
 * The one field for renaming, in trees, lists and headings. Enter or leaving the field renames, Escape leaves the name as it
 * was; so do a blank and an unchanged one.
 */
export function RenameInput({ name, label, onRename, onEnd }: RenameInputProps) {
  return (
    <RenameNodeInput
      defaultValue={name}
      inputProps={{
        'aria-label': label,
        onKeyDown(event) {
          event.stopPropagation();
          if (event.key !== 'Escape' || event.nativeEvent.isComposing) return;
          event.currentTarget.value = name;
          event.currentTarget.blur();
        },
      }}
      onFinish={(value) => {
        const next = value.trim();
        if (next && next !== name) onRename(next);
        onEnd();
      }}
    />
  );
}
