/** The browser goes on reading from the address after the click, a large file for some time. */
const releaseAfterMs = 60_000;

export function downloadBlob(file: Blob, name: string): void {
  const link = document.createElement('a');
  link.href = URL.createObjectURL(file);
  link.download = name;
  // Some browsers follow only a link that is in the page.
  document.body.append(link);
  link.click();
  link.remove();
  setTimeout(() => URL.revokeObjectURL(link.href), releaseAfterMs);
}
