import type { SchemaBlock } from '../ChartDefinition';
import { containerBaseMixin, containerSelectorMixin, containerTitleMixin } from './container';
import { dynamicCarouselMixin } from './dynamic';
import { clickEventMixin, toolbarMixin } from './events';
import { tooltipMixin } from './tooltip';

/** A few blocks that many widget types share, by name. */
export type Mixin = Readonly<Record<string, SchemaBlock>>;
export type MixinTable = Readonly<Record<string, Mixin>>;

/** Nobody changes these tables: every schema gets copies. */
export const MIXIN_MAP: MixinTable = { tooltip: tooltipMixin };

export const CONTAINER_MIXIN_MAP: MixinTable = {
  base: containerBaseMixin,
  title: containerTitleMixin,
  selector: containerSelectorMixin,
};

export const DYNAMIC_MIXIN_MAP: MixinTable = { carousel: dynamicCarouselMixin };

export const EVENT_MIXIN_MAP: MixinTable = { click: clickEventMixin, toolbar: toolbarMixin };
