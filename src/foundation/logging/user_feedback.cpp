#include "foundation/logging/user_feedback.h"

UserFeedback *UserFeedback::GetInstance()
{
    static UserFeedback feedback;
    return &feedback;
}
