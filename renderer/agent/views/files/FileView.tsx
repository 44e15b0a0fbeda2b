import { type ReactNode, useEffect, useState } from 'react';
import { FileContent } from './FileContent';
import { type LoadedFile, loadFile } from './loadFile';
import './files.css';

interface FileViewProps {
  filename: string;
  /** Where its content is found, such as a "data:" address. */
  address: string;
  /** Shown for a kind that has no view. */
  fallback?: ReactNode;
}

/** A file from anywhere, shown by its kind. */
export function FileView({ filename, address, fallback }: FileViewProps) {
  const [loaded, setLoaded] = useState<LoadedFile>();
  useEffect(() => {
    const left = new AbortController();
    setLoaded(undefined);
    loadFile({ filename }, { url: address, headers: {} }, left.signal).then(setLoaded, () => {});
    return () => left.abort();
  }, [filename, address]);
  if (loaded?.view === 'none') return fallback;
  return loaded && <FileContent file={loaded} />;
}
