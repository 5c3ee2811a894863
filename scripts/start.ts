/*
 * Serves the built app on this computer; a taken port ends in a hint, and any other error is
 * thrown on.
 */
import { builtApp } from './build';
import { serveSite } from './site';

/**
 * An unset, zero or non-numeric PORT gives 4173.
 */
const port = Number(process.env.PORT) || 4173;
try {
  const { url } = await serveSite(await builtApp(), port);
  console.log(`Tembrel is on at ${url}`);
} catch (error) {
  if ((error as NodeJS.ErrnoException).code !== 'EADDRINUSE') throw error;
  console.error(`Port ${port} is taken. Choose another with PORT, such as ${port + 1}.`);
  process.exitCode = 1;
}
