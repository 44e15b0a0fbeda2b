/*
 * Lays items out as small antd cards in a responsive row, with the caller turning each item into
 * the props of its card.
 */
import { Card, type CardProps, Col, type ColProps, Empty, Row, type RowProps } from 'antd';
import type { Key, ReactNode } from 'react';

/**
 * An item's React key is its `id`, else its `key`, else its index, so items without either are
 * told apart by position only.
 */
interface InfoCardListProps<Item extends { id?: Key; key?: Key }> {
  items: readonly Item[];
  /** Shows while there are no items. */
  empty?: ReactNode;
  /** The card of an item. */
  renderItem(item: Item, index: number): CardProps;
  rowProps?: RowProps;
  colProps?: ColProps | ((item: Item, index: number) => ColProps);
  contentClassName?: string;
}

/**
 * Parts of a row of 24: one card per row on narrow screens, two from `md` (24 / 12) and three from
 * `xl` (24 / 8).
 */
const COLUMN: ColProps = { xs: 24, md: 12, xl: 8 };

/** A grid of cards that tell something about an item each. */
export function InfoCardList<Item extends { id?: Key; key?: Key }>(props: InfoCardListProps<Item>) {
  const { items, empty = <Empty />, renderItem, rowProps, colProps, contentClassName } = props;
  if (items.length === 0) return empty;
  return (
    <Row gutter={[16, 16]} className={contentClassName} {...rowProps}>
      {items.map((item, index) => {
        // Spread after `COLUMN`, so the caller replaces single breakpoints and keeps the others.
        const column = typeof colProps === 'function' ? colProps(item, index) : colProps;
        return (
          <Col key={item.id ?? item.key ?? index} {...COLUMN} {...column}>
            <Card size="small" {...renderItem(item, index)} />
          </Col>
        );
      })}
    </Row>
  );
}
