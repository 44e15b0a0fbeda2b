import { useEffect, useState } from 'react';
import { FileContent } from './FileContent';
import { type LoadedFile, loadFile } from './loadFile';
import './files.css';

interface FileViewProps {
  filename: string;
  /** Where its content is found, such as a "data:" address. */
  address: string;
}

/** A file from anywhere, shown by its kind; nothing for a kind that has no view. */
export function FileView({ filename, address }: FileViewProps) {
  const [loaded, setLoaded] = useState<LoadedFile>();
  useEffect(() => {
    const left = new AbortController();
    setLoaded(undefined);
    loadFile({ filename }, { url: address, headers: {} }, left.signal).then(setLoaded, () => {});
    return () => left.abort();
  }, [filename, address]);
  return loaded && loaded.view !== 'none' ? <FileContent file={loaded} /> : null;
}
