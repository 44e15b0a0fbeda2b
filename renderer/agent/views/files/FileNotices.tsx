import { Empty, Spin } from 'antd';
import type { ReactNode } from 'react';

/** Stands in place of a file that can't be shown. */
export function FileFailure({ reason, children }: { reason: string; children?: ReactNode }) {
  return (
    <Empty className="chat-sdk-file-notice" image={Empty.PRESENTED_IMAGE_SIMPLE} description={reason}>
      {children}
    </Empty>
  );
}

/** Stands there until the file shows. */
export function FileLoading() {
  return (
    <div className="chat-sdk-file-notice">
      <Spin />
    </div>
  );
}
