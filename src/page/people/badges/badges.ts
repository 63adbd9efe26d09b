/** Badges and ranks: their names and pictures, and what stands behind a user's name. */
import './badges.css';
import { reportAchievement } from '../../server/badge-reports';
import { learnBadges, startBadgeCard } from './badge-card';
import { badgeName, NAMES, RANKS } from './badge-names';
import { badgePicture, flairMarkup } from './badge-pictures';

export function startBadges(): void {
  window.KavoronBadges = {
    img: badgePicture,
    flair: flairMarkup,
    name: badgeName,
    learn: learnBadges,
    ping: reportAchievement,
    NAMES,
    RANKS,
  };
  startBadgeCard();
}
