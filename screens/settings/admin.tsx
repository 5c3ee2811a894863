/*
 * Shows admins the user counts, problem reports and AI spending of the online service. Admin
 * checks the session first, and only then is Summary mounted, which requests the figures and hands
 * them to AdminStats for drawing. Refresh runs the same request again. All amounts pass through
 * formatUsd, so cards and table round alike.
 */
import { AccountActions, AccountCard, Button, errorText, Hint, useAsync } from '@/components';
import type { Time } from '@/core/db';
import { apiRequest } from '@/core/server';
import { sessionStore } from '@/stores';
import { Figure, Figures } from './figures';
import './admin.css';

/**
 * The shape expected from the summary request. The type parameter of apiRequest is a compile-time
 * promise, so a change on the server has to be followed here by hand.
 */
interface AdminSummary {
  at: Time;
  users: { total: number; newToday: number };
  /**
   * Optional at both levels; when either is missing, the card shows 0.
   */
  reports?: { last7Days?: number };
  /** In US dollars. */
  spend: { paused?: boolean; dailyLimitUsd: number; todayUsd: number; monthUsd: number };
  /** Who spent the most this month. */
  top: AdminSpender[];
}

interface AdminSpender {
  id: string;
  email?: string;
  name?: string;
  spendUsd: number;
  brainUsd: number;
  voiceUsd: number;
  premiumUsd: number;
}

/** How the online service is used, for those who run it. */
export function Admin() {
  // Comparing with true turns a missing session, which gives undefined, into a plain false.
  const isAdmin = sessionStore(({ session }) => session?.user.admin === true);
  // Summary sends its request as soon as it is mounted, so for other users the request is never
  // made from here.
  return isAdmin ? <Summary /> : <Hint>Admins only.</Hint>;
}

function Summary() {
  const { data, error, loading, reload } = useAsync(
    () => apiRequest<AdminSummary>('GET', '/api/admin/summary'),
    [],
  );
  // Data and error are drawn independently of each other, and the button stays in place in both
  // cases, so a failed request can be repeated.
  return (
    <>
      {data && <AdminStats data={data} />}
      {error !== undefined && <Hint role="alert">{errorText(error)}</Hint>}
      <AccountActions>
        <Button loading={loading} onClick={reload}>
          Refresh
        </Button>
      </AccountActions>
    </>
  );
}

function AdminStats({ data }: { data: AdminSummary }) {
  const { at, users, reports, spend, top } = data;
  const { paused, dailyLimitUsd, todayUsd, monthUsd } = spend;
  // 2.5 spent of a limit of 10 gives 25. A limit of 0 counts as used up and gives 100, which also
  // avoids dividing by zero.
  const percent = dailyLimitUsd > 0 ? Math.round((todayUsd / dailyLimitUsd) * 100) : 100;
  return (
    <>
      <AccountCard icon="users" title="Users" status={`As of ${new Date(at).toLocaleTimeString()}`}>
        <Figures>
          <Figure
            label="Users"
            value={users.total.toLocaleString('en-US')}
            sub={`${users.newToday} new today`}
          />
          <Figure
            label="Reports"
            value={reports?.last7Days ?? 0}
            sub="AI breaks reported, last 7 days"
          />
        </Figures>
      </AccountCard>
      <AccountCard
        icon="chart-column"
        title="Included AI spend"
        status={
          paused
            ? 'Paused for everyone: the daily limit was reached'
            : `Daily limit ${formatUsd(dailyLimitUsd)}`
        }
        badge={paused ? { label: 'Paused', tone: 'warm' } : undefined}
      >
        <Figures>
          <Figure
            label="Today"
            value={formatUsd(todayUsd)}
            sub={`${percent}% of the daily limit`}
          />
          <Figure label="This month" value={formatUsd(monthUsd)} />
        </Figures>
        {top.length ? <Spenders top={top} /> : <Hint>No included AI used this month yet.</Hint>}
      </AccountCard>
    </>
  );
}

const Spenders = ({ top }: { top: readonly AdminSpender[] }) => (
  <table className="qn-spenders">
    <thead>
      <tr>
        <th scope="col">User</th>
        <th scope="col">Month</th>
        <th scope="col">Brain</th>
        <th scope="col">Voices</th>
        <th scope="col">Premium</th>
      </tr>
    </thead>
    <tbody>
      {top.map(({ id, email, name, spendUsd, brainUsd, voiceUsd, premiumUsd }) => (
        <tr key={id}>
          <td title={email}>{email || name}</td>
          <td>{formatUsd(spendUsd)}</td>
          <td>{formatUsd(brainUsd)}</td>
          <td>{formatUsd(voiceUsd)}</td>
          <td>{formatUsd(premiumUsd)}</td>
        </tr>
      ))}
    </tbody>
  </table>
);

/**
 * Small sums keep a third decimal so that they don't vanish: 0.004 becomes $0.004, while 12.5
 * becomes $12.50.
 */
const formatUsd = (amount: number): string => `$${amount.toFixed(amount < 1 ? 3 : 2)}`;
