import { useState } from 'react';

/**
 * What a page's sheet is open for. The request stays while the sheet is on its way out; `turn` is
 * the sheet's key, so that every opening starts afresh.
 */
export function useSheetRequest<Request extends object>() {
  const [state, setState] = useState<{ open: boolean; turn: number; request?: Request }>({
    open: false,
    turn: 0,
  });
  return {
    ...state,
    show: (request: Request) => setState(({ turn }) => ({ open: true, turn: turn + 1, request })),
    close: () => setState((before) => ({ ...before, open: false })),
  };
}
