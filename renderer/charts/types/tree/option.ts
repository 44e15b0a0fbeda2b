/*
 * Sets the starting look of a tree that grows from left to right, with no nodes yet. Names of
 * inner nodes stand to the left and those of leaves to the right, where no further lines leave the
 * node.
 */
import type { ChartOption } from '../../../platform/drawing';
import type { ThemeTokens } from '../../core/theme/tokens';

/**
 * Tree.fill later sets data, right and the width of the leaf labels on its series, so the 20% is
 * just a start.
 */
export const treeOption = (tokens: ThemeTokens): ChartOption => ({
  tooltip: { trigger: 'item', triggerOn: 'mousemove' },
  series: [
    {
      type: 'tree',
      data: [],
      top: '5%',
      left: '10%',
      bottom: '5%',
      right: '20%',
      symbolSize: 10,
      orient: 'LR',
      expandAndCollapse: true,
      initialTreeDepth: 3,
      emphasis: { focus: 'descendant' },
      animationDuration: 550,
      animationDurationUpdate: 750,
      label: {
        position: 'left',
        verticalAlign: 'middle',
        align: 'right',
        fontFamily: tokens.chartTextFamily,
        fontSize: tokens.chartTextSize || tokens.fontSizeBase,
        fontWeight: tokens.chartTextWeight,
        fontStyle: tokens.chartTextStyle,
        color: tokens.chartTextColor || tokens.textColorPrimary,
      },
      labelLayout: { hideOverlap: true },
      leaves: { label: { position: 'right', verticalAlign: 'middle', align: 'left' } },
      lineStyle: { width: 1, curveness: 0.5, color: tokens.axisLineColor || tokens.splitLineColor },
    },
  ],
});
