/*
 * Maps names to functions that make blocks, in one table for each part of a schema. The builder
 * calls the function of each requested name, so the order of a schema follows the request and not
 * the order of entries here.
 */
import type { Block } from './Block';
import {
  carouselBlock,
  clickBlock,
  filterScopeBlock,
  refreshBlock,
  responseBlock,
  toolbarBlock,
} from './blocks/behaviour';
import { tooltipBlock } from './blocks/charts';
import { frameBlock, selectorBlock, titleBlocks } from './blocks/frame';

/** A few blocks that many widget types share, by name. Every schema gets new ones. */
export type MixinTable = Readonly<Record<string, () => Block[]>>;

export const MIXIN_MAP: MixinTable = { tooltip: () => [tooltipBlock()] };

export const CONTAINER_MIXIN_MAP: MixinTable = {
  // A single block is wrapped in a list; titleBlocks already gives one.
  base: () => [frameBlock()],
  title: titleBlocks,
  selector: () => [selectorBlock()],
};

export const DYNAMIC_MIXIN_MAP: MixinTable = { carousel: () => [carouselBlock()], refresh: () => [refreshBlock()] };

export const EVENT_MIXIN_MAP: MixinTable = {
  click: () => [clickBlock()],
  response: () => [responseBlock()],
  toolbar: () => [toolbarBlock()],
  filter: () => [filterScopeBlock()],
};
