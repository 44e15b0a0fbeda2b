/*
 * A borderless text field that takes the focus when it mounts and reports its text when it loses
 * it. Enter merely blurs the field, so both ways out end in the same `onBlur`.
 */
import { Input, type InputProps, type InputRef } from 'antd';
import { type SyntheticEvent, useEffect, useRef } from 'react';

interface RenameNodeInputProps {
  defaultValue?: string;
  /**
   * Spread after the field's own handlers: a passed `onKeyDown` replaces the one that stops the
   * event, and then has to stop it itself.
   */
  inputProps?: InputProps;
  /** Leaving the input always commits. */
  onFinish(value: string): void;
}

const stop = (event: SyntheticEvent) => event.stopPropagation();

/** Edits a node's name in its place. The tree around it hears neither keys nor clicks. */
export function RenameNodeInput({ defaultValue = '', inputProps, onFinish }: RenameNodeInputProps) {
  const input = useRef<InputRef>(null);
  useEffect(() => {
    input.current?.focus({ cursor: 'all' });
  }, []);
  return (
    <Input
      ref={input}
      size="small"
      variant="borderless"
      defaultValue={defaultValue}
      draggable
      onDragStart={(event) => {
        // The input is draggable just to catch this event, so that a drag begun in the text
        // doesn't drag the row around it.
        event.preventDefault();
        event.stopPropagation();
      }}
      onMouseDown={stop}
      onFocus={stop}
      onClick={stop}
      onKeyDown={stop}
      onKeyUp={stop}
      onPressEnter={(event) => event.currentTarget.blur()}
      onBlur={(event) => onFinish(event.currentTarget.value)}
      {...inputProps}
      style={{
        height: 28,
        width: '100%',
        marginLeft: -6,
        paddingInline: 6,
        boxShadow: 'none',
        textOverflow: 'ellipsis',
        ...inputProps?.style,
      }}
    />
  );
}
