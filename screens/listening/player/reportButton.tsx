/*
 * Pairs a flag button with a report sheet that is loaded on demand. A press copies the target into
 * state, so the sheet keeps its subject even when the prop changes or goes away.
 */
import { Suspense, useState } from 'react';
import { IconButton, type IconButtonProps, lazyScreen } from '@/components';
import type { ReportTarget } from './reportSheet';

const { screen: ReportSheet } = lazyScreen(() => import('./reportSheet'), 'ReportSheet');

interface ReportButtonProps extends Pick<IconButtonProps, 'size'> {
  target?: ReportTarget;
  stationName?: string;
}

/** Opens the report sheet, which stays when there is nothing left to report behind it. */
export function ReportButton({ target, stationName, size }: ReportButtonProps) {
  // Holds the same object between renders, which ReportSheet relies on to tell a new report from a
  // redraw.
  const [reported, setReported] = useState<ReportTarget>();
  // Never goes back to false: closing clears `reported` alone, and the sheet stays mounted to play
  // its way out.
  const [asked, setAsked] = useState(false);
  return (
    <>
      {target && (
        <IconButton
          icon="flag"
          size={size}
          label="Report this break"
          onClick={() => {
            setAsked(true);
            setReported({ lines: target.lines, at: target.at, stationName });
          }}
        />
      )}
      {asked && (
        <Suspense>
          <ReportSheet target={reported} onClose={() => setReported(undefined)} />
        </Suspense>
      )}
    </>
  );
}
