/*
 * Sums stored bytes inside a worker, at the request of storedDesk.
 */
import { workAtDesk } from '@/core/db';
import { storedBytes } from './storedFiles';

workAtDesk({ storedBytes });
