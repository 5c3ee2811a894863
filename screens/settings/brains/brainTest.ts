/*
 * Pairs the visible test state with a hidden turn counter, which decides whether an answer may
 * still be shown.
 */
import { useRef, useState } from 'react';
import { type BrainTestResult, testBrain } from '@/core/brains';
import type { Brain } from '@/core/db';

/** Has a brain say hello; only the last try counts. */
export function useBrainTest() {
  const turn = useRef(0);
  const [state, setState] = useState<{ busy?: boolean; result?: BrainTestResult }>({});
  const run = async (brain: Brain) => {
    const mine = ++turn.current;
    setState({ busy: true });
    const result = await testBrain(brain);
    // If a second run starts meanwhile, mine is 1 and the counter 2, so the older answer is
    // dropped.
    if (mine === turn.current) setState({ result });
  };
  const clear = () => {
    // Makes a running test outdated too.
    turn.current++;
    setState({});
  };
  return { ...state, run, clear };
}
