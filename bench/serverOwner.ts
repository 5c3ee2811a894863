/*
 * Builds the routes by which a server's owner reads and refreshes update news and an administrator
 * reads a usage summary. They are wrapped in `users.only`, and each handler then checks one flag
 * of the user it is handed, giving a shared refusal where it is unset. The update record lives as
 * long as the routes, so a check changes what later reads return.
 */
import { type Routes, refusal } from './peer';
import type { Users } from './users';

/** What the server's owner and the service's operators ask for. */
export function ownerRoutes(users: Users): Routes {
  const update = {
    current: '0.1.26',
    enabled: true,
    checkedAt: Date.now() - 3_600_000,
    available: true,
    latest: {
      version: '0.1.27',
      name: 'Quieter nights',
      publishedAt: Date.UTC(2026, 10, 30),
      url: 'https://releases.example/tembrel/0.1.27',
      notes: '## New\n\n- Hosts speak more softly after ten.\n- **Faster** start.\n',
    },
    repo: 'tembrel/tembrel',
  };
  const notYours = refusal(403, 'forbidden', 'Only the owner of this server can do that.');
  return users.only({
    'GET /api/server/update': (_, { serverOwner }) => (serverOwner ? { json: update } : notYours),
    'POST /api/server/update/check': (_, { serverOwner }) => {
      if (!serverOwner) return notYours;
      update.checkedAt = Date.now();
      return { json: update };
    },
    'GET /api/admin/summary': (_, { admin }) =>
      admin
        ? {
            json: {
              at: Date.now(),
              users: { total: users.all.length, newToday: 1 },
              reports: { last7Days: 2 },
              spend: { paused: false, dailyLimitUsd: 40, todayUsd: 3, monthUsd: 61.5 },
              top: users.all.map(({ id, email, name }, at) => {
                // Made-up spending falls with the place in the list: the first user has 2 + 1 +
                // 0.4 = 3.4, the second half of that, 1.7.
                const share = 1 / (at + 1);
                const [brainUsd, voiceUsd, premiumUsd] = [2 * share, share, 0.4 * share];
                const spendUsd = brainUsd + voiceUsd + premiumUsd;
                return { id, email, name, spendUsd, brainUsd, voiceUsd, premiumUsd };
              }),
            },
          }
        : notYours,
  });
}
