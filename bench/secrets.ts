import type { Routes } from './peer';
import type { Users } from './users';

/** Keys go in and never come out; a test looks into `secrets`, by user and reference. */
export function secretRoutes(users: Users, secrets: Map<string, string>): Routes {
  return users.only({
    'PUT /api/secrets/:reference': ({ params, json }, user) => {
      const { value } = json as { value?: string };
      const key = `${user.id} ${params.reference}`;
      if (value) secrets.set(key, value);
      else secrets.delete(key);
      return { status: 204 };
    },
  });
}
