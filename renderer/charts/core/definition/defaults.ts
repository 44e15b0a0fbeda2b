/*
 * Composes the container, dynamic and event settings used as defaults by naming their mixins.
 * These are functions because each call builds new blocks, with titles in the language of that
 * moment.
 */
import { buildContainerConfig, buildMixinConfig } from './buildChartConfig';
import type { SchemaBlock } from './ChartDefinition';
import { DYNAMIC_MIXIN_MAP, EVENT_MIXIN_MAP } from './mixins';

/** What the designers show where a type says nothing of its own. */

export const defaultContainerConfig = (): SchemaBlock[] => buildContainerConfig(['base', 'title', 'selector']);

export const defaultDynamicConfig = (): SchemaBlock[] =>
  buildMixinConfig(['refresh', 'carousel'], DYNAMIC_MIXIN_MAP, 'dynamic');

export const defaultEventConfig = (): SchemaBlock[] =>
  buildMixinConfig(['click', 'response', 'toolbar'], EVENT_MIXIN_MAP, 'event');

/**
 * Has the filter scope alone, without click, response or toolbar.
 */
export const defaultFilterEventConfig = (): SchemaBlock[] => buildMixinConfig(['filter'], EVENT_MIXIN_MAP, 'event');
