/*
 * Fits the general assistant panel to a report designer by turning each finished tool into typed
 * callbacks. `BaseAiPanel` runs the chat and calls `onToolResult`; `handOver` then tries each
 * extractor on the tool and calls the designer for what it finds.
 */
import { memo } from 'react';
import {
  type ChartPropertyPatch,
  detectReportOperationResult,
  extractChartPropertyPatch,
  extractLayoutPatch,
  extractReportPreview,
  extractReportPreviewCommand,
  type LayoutPatch,
  type ReportPreview,
} from '../core/reportPatches';
import type { ToolArtifact, ToolRecord } from '../core/types';
import { BaseAiPanel, type BaseAiPanelProps } from './BaseAiPanel';

interface ReportResults {
  /** A whole configuration to show. */
  onPreview?(preview: ReportPreview): void;
  /** What to do with the preview on show. */
  onPreviewCommand?(command: ToolArtifact): void;
  onOperationResult?(result: Record<string, unknown>): void;
  onLayoutPatch?(patch: LayoutPatch): void;
  onChartPropertyPatch?(patch: ChartPropertyPatch): void;
}

/**
 * The props left out here are set by this component itself. `scope` comes back as optional.
 */
export interface ReportAiPanelProps
  extends ReportResults,
    Omit<BaseAiPanelProps, 'scope' | 'codeLanguage' | 'liveResults' | 'onToolResult' | 'onCodeGenerated'> {
  scope?: string;
}

/** The assistant of the report and dashboard designers, which show its work while it goes on. */
export const ReportAiPanel = memo(function ReportAiPanel(props: ReportAiPanelProps) {
  // The order of props matters: a given `scope` replaces the default before the spread, while
  // those after it cannot be overridden.
  return (
    <BaseAiPanel
      scope="report_editor"
      {...props}
      codeLanguage="json"
      liveResults
      onToolResult={(tool) => handOver(tool, props)}
    />
  );
});

/**
 * The checks are independent, so one tool may trigger several callbacks. A preview goes out before
 * a command, which acts on the preview on show.
 */
function handOver(tool: ToolRecord, designer: ReportResults): void {
  const preview = extractReportPreview(tool);
  if (preview) designer.onPreview?.(preview);
  const command = extractReportPreviewCommand(tool);
  if (command) designer.onPreviewCommand?.(command);
  const result = detectReportOperationResult([tool]);
  if (result) designer.onOperationResult?.(result);
  const layout = extractLayoutPatch(tool);
  if (layout) designer.onLayoutPatch?.(layout);
  const property = extractChartPropertyPatch(tool);
  if (property) designer.onChartPropertyPatch?.(property);
}
