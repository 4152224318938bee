import styles from './FileDrop.module.css';
import { useDroppedFile } from './useDroppedFile.ts';

/** Lets the user drop a file on the page, and shows a sign while one hovers over it. */
export function FileDrop({ onFile }: { readonly onFile: (file: File) => void }) {
  const isHovering = useDroppedFile(onFile);
  if (!isHovering) return null;
  return (
    <div className={styles['sign']}>
      <p>Drop the file to import it</p>
    </div>
  );
}
