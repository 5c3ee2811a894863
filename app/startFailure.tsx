/*
 * Renders a plain page about blocked storage, with whatever was thrown turned into text by
 * `String`.
 */
import './startFailure.css';

export function StartFailure({ error }: { error: unknown }) {
  return (
    <main className="qn-start-failure">
      <h1>Tembrel could not start</h1>
      <p>
        This browser blocked local storage. Try a normal (not private) window, or allow site data.
      </p>
      <pre>{String(error)}</pre>
    </main>
  );
}
