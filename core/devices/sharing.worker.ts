/*
 * Runs the functions of `sharingWork` in a worker for `sharingDesk`.
 */
import { workAtDesk } from '@/core/db';
import { sharingWork } from './sharingWork';

workAtDesk(sharingWork);
