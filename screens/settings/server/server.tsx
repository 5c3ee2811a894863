/*
 * Shows the settings page for updates of the server. It loads the update info into a store when
 * the page applies to this session, and hands what the store holds to the card. Checking and
 * retrying go through the same store, so their outcome reaches the card by itself; only a manual
 * check also speaks through a toast.
 */
import { useEffect } from 'react';
import { AccountCard, AccountHint, toast } from '@/components';
import { serverUpdatesApply } from '@/core/server';
import {
  checkServerUpdate,
  loadServerUpdate,
  serverUpdateStore,
  sessionStore,
  useServerUpdate,
} from '@/stores';
import { HowToCard } from './howToCard';
import { UpdateCardView } from './updateCard';
import './server.css';

export function Server() {
  const applies = sessionStore(serverUpdatesApply);
  const info = useServerUpdate();
  const loading = serverUpdateStore((state) => state.loading);
  const checking = serverUpdateStore((state) => state.checking);
  useEffect(() => {
    // Runs on mount and again if the session starts to qualify while the page is open.
    if (applies) void loadServerUpdate(true);
  }, [applies]);
  if (!applies) {
    return (
      <AccountCard
        icon="server"
        title="Server updates"
        status="For the person who runs this server"
      >
        <AccountHint>
          The owner of a Tembrel server you run yourself sees its updates here.
        </AccountHint>
      </AccountCard>
    );
  }
  return (
    <>
      <UpdateCardView
        info={info}
        loading={loading}
        checking={checking}
        onCheck={checkNow}
        onRetry={() => void loadServerUpdate(true)}
      />
      <HowToCard repo={info?.repo} />
    </>
  );
}

/**
 * Reads the store after the check has finished, so the toast speaks of the new result. An
 * available update gets no toast, as the card changes to show it.
 */
async function checkNow(): Promise<void> {
  const problem = await checkServerUpdate();
  const { info } = serverUpdateStore.getState();
  if (problem) toast.error('Could not check', problem);
  else if (info && !info.available)
    toast.success('Up to date', `This server runs the newest Tembrel (${info.current}).`);
}
