import { StarFilled, StarOutlined } from '@ant-design/icons';
import { Input, type InputRef } from 'antd';
import { memo, type Ref, useImperativeHandle, useRef, useState } from 'react';
import { SvgSearchIcon } from '../icons';

export interface SearchFilterHandle {
  /** Empties the field and tells the owner. */
  clear(): void;
  focus(): void;
}

interface SearchFilterProps {
  placeholder?: string;
  /** Called with each change; the owner decides what it means for the list. */
  onSearch(text: string): void;
  ref?: Ref<SearchFilterHandle>;
}

/** A search field for lists that are filtered on the page. */
export const SearchFilter = memo(function SearchFilter({ placeholder, onSearch, ref }: SearchFilterProps) {
  const [text, setText] = useState('');
  const input = useRef<InputRef>(null);
  function change(next: string) {
    setText(next);
    onSearch(next);
  }
  useImperativeHandle(ref, () => ({ clear: () => change(''), focus: () => input.current?.focus() }));
  return (
    <Input
      ref={input}
      allowClear
      placeholder={placeholder}
      prefix={<SvgSearchIcon width={16} height={16} />}
      value={text}
      onChange={(event) => change(event.target.value)}
    />
  );
});

/** Marks a favourite, and what could become one. @public */
export const FavouriteIcon = StarFilled;
/** @public */
export const AddFavouriteIcon = StarOutlined;
