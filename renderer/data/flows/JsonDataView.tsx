import { Editor } from '../../shell/ui/editor/Editor';

interface JsonDataViewProps {
  title: string;
  jsonData: unknown;
  height?: number;
}

/** Data under a title; the control at its corner shows the whole. */
export const JsonDataView = ({ title, jsonData, height = 220 }: JsonDataViewProps) => (
  <div className="yqt-flow-data">
    <h4>{title}</h4>
    <Editor value={jsonData} height={height} />
  </div>
);
