/*
 * Loads the service settings once, on demand, and opens the review page with an address from them.
 * Describe ties the keys of the table to the members.
 */
#include "data/ServiceSettings.h"

#include "data/Tables.h"
#include "engine/services/System.h"
#include "engine/storage/Preferences.h"

const ServiceSettings& ServiceSettings::Get()
{
    // Later calls get the same object. If reading throws, nothing is kept and the next call reads
    // again.
    static const auto settings = Tables::Read<ServiceSettings>("ServiceSettings");
    return settings;
}

void ServiceSettings::OpenReviewURL()
{
    // Set before the address is looked up, so the mark stays even if Get throws.
    Preferences::Set("DidRateThisGame", 1);
    System::OpenAddress(Get().ReviewAddress);
}

void ServiceSettings::Describe(Fields& field)
{
    field("savePassword", &ServiceSettings::SavePassword);
    field("rankingAddress", &ServiceSettings::RankingAddress);
    field("rankingCode", &ServiceSettings::RankingCode);
    field("communityAddress", &ServiceSettings::CommunityAddress);
    field("storeAddress", &ServiceSettings::StoreAddress);
    field("reviewAddress", &ServiceSettings::ReviewAddress);
    field("feedbackAddress", &ServiceSettings::FeedbackAddress);
}
